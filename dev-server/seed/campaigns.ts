/*
 * Adds the campaigns listed in `PLANS` for one market, each with its products, planned visits,
 * targets and one attachment, and promotions with benefits too. The market's price list and
 * products and the surveys must have been added before, because their ids are copied into the new
 * rows. The place of a plan in the list matters: it shifts the products of a promotion and the
 * choice of accounts, and the result picks two campaigns by position.
 */
import { ApprovalStatus } from '../../src/database/entities/approvals/approval';
import { CampaignTargetStatus } from '../../src/database/entities/campaigns/campaign-target';
import { CampaignStatus, CampaignType } from '../../src/database/entities/campaigns/campaign';
import { modelType } from '../../src/services/system/model-type';
import type { NewRow } from './accounts';
import type { Catalogue } from './catalogue';
import type { NewRows } from './new-rows';
import type { Surveys } from './surveys';

/** The kind of a promotion: what its target counts. */
const [QUANTITY, VOLUME, VALUE] = [11000001, 11000002, 11000003];
/** A type of attachment without rules of its own. */
const CAMPAIGN_DOCUMENT = 220001;
/** Campaigns of a type without rules of its own. */
const MARKETING = 5700001;

interface Plan {
  name: string;
  type?: number;
  status?: CampaignStatus;
  /** Days from today. */
  from: number;
  /**
   * Counted like `from`, so a campaign that is over has two negative values: -200 to -90 ended
   * ninety days ago.
   */
  to: number;
  /** Visits that the campaign plans, with their surveys. */
  visits?: [string, (keyof Surveys)[]][];
  countsStock?: boolean;
  /**
   * `target` is called with the market's `rate`, so that an amount of money fits the currency: at
   * a rate of 400 the value bonus asks for 200,000 instead of 500. Quantities and litres ignore
   * it.
   */
  promotion?: { kind: number; target: (prices: number) => number; benefits: number; stacks: number };
}

/**
 * Keep the first two in front, as `campaigns` takes them by position for `visited` and
 * `stockCount`. Promotions are found by their type and may stand anywhere after those.
 */
const PLANS: Plan[] = [
  { name: 'Spring colours', from: -30, to: 45, visits: [['Set up the display', ['shelfCheck']], ['Train the staff', ['training']]] }, // prettier-ignore
  { name: 'Stock count', from: -60, to: 90, countsStock: true },
  { name: 'Buy twelve, get one', type: CampaignType.SALES_PROMO, from: -14, to: 30, promotion: { kind: QUANTITY, target: () => 12, benefits: 1, stacks: 4 } }, // prettier-ignore
  { name: 'Litres that pay off', type: CampaignType.SALES_PROMO, from: -14, to: 60, promotion: { kind: VOLUME, target: () => 100, benefits: 2, stacks: 3 } }, // prettier-ignore
  { name: 'Value bonus', type: CampaignType.SALES_PROMO, from: -7, to: 21, promotion: { kind: VALUE, target: (rate) => 500 * rate, benefits: 3, stacks: 4 } }, // prettier-ignore
  { name: 'Winter protection', status: CampaignStatus.PLANNED, from: 60, to: 150, visits: [['Present the range', ['training']]] }, // prettier-ignore
  { name: 'Garden season', status: CampaignStatus.COMPLETED, from: -200, to: -90, visits: [['Check the shelf', ['shelfCheck']]] }, // prettier-ignore
  { name: 'Old packaging', status: CampaignStatus.INACTIVE, from: -120, to: 120 },
];

export interface Campaigns {
  /** With visits and surveys, running now. */
  visited: NewRow;
  promotions: NewRow[];
  stockCount: NewRow;
}

/**
 * Adds one target that links an account to a campaign. The target of a completed campaign is
 * completed as well, and for any other status it is open.
 */
export function aimAt(rows: NewRows, campaign: NewRow, account: NewRow): void {
  const isOver = campaign['status_id'] === CampaignStatus.COMPLETED;
  rows.add('campaign_targets', {
    campaign_id: campaign.id,
    targetable_id: account.id,
    targetable_type: modelType('Account'),
    status_id: isOver ? CampaignTargetStatus.COMPLETED : CampaignTargetStatus.OPEN,
  });
}

/** The campaigns of a market, aimed at accounts of each representative: all of them at his first ones. */
export function campaigns(rows: NewRows, market: Catalogue, surveys: Surveys, portfolios: NewRow[][]): Campaigns {
  const { time } = rows;
  const { owner, region, products, pricelist, rate } = market;
  const added = PLANS.map((plan, place) => {
    const { promotion, countsStock, status = CampaignStatus.ACTIVE } = plan;
    // `time.day` counts back from today, hence the minus signs: a `from` of -30 becomes `day(30)`,
    // thirty days ago. The times make the first and the last day count in full.
    const campaign = rows.add('campaigns', {
      owner_id: owner,
      name: plan.name,
      description: `${plan.name} in ${region.province}`,
      objective: promotion ? 'Larger orders' : 'More shelf space',
      start_date: `${time.day(-plan.from)} 00:00:00`,
      end_date: `${time.day(-plan.to)} 23:59:59`,
      status_id: status,
      type_id: plan.type ?? MARKETING,
      pricelist_id: pricelist.id,
      country_id: region.country,
      visibility_id: 1,
      approval_status_id: ApprovalStatus.APPROVED,
      primary_nrv_brand_id: 140003,
      stock_history_product_ids: countsStock ? products.slice(0, 5).map(({ id }) => id) : [],
      ...(promotion && {
        promotion_type_id: promotion.kind,
        promotion_target: String(promotion.target(rate)),
        promotion_number_of_benefits: promotion.benefits,
        promotion_stack_limit: promotion.stacks,
      }),
    });
    const campaign_id = campaign.id;
    // Promotions get six products each from windows that overlap: place 2 takes products 4 to 9
    // and place 3 takes 6 to 11, so some products are in two promotions at once. Other campaigns
    // share the first three products.
    for (const { id } of promotion ? products.slice(place * 2, place * 2 + 6) : products.slice(0, 3)) {
      rows.add('campaign_products', { campaign_id, product_id: id });
    }
    // Benefits come from the end of the product list, apart from the windows above as long as the
    // list is long enough: the last window stops at product 13.
    for (const { id } of promotion ? products.slice(-3) : [])
      rows.add('campaign_benefits', { campaign_id, product_id: id });
    for (const [subject, names] of plan.visits ?? []) {
      const survey_ids = names.map((name) => surveys[name].id);
      rows.add('campaign_visits', { campaign_id, subject, type_id: 1, description: plan.name, survey_ids });
    }
    // The first eight accounts of each representative are in every campaign. After them one in
    // four is left out, and which one depends on the campaign: place 0 skips 11, 15 and 19, place
    // 1 skips 10, 14 and 18. `number` starts again at 0 for each portfolio because the filter runs
    // on one at a time.
    const isTarget = (_: NewRow, number: number) => number < 8 || (number + place) % 4 !== 3;
    for (const account of portfolios.flatMap((own) => own.filter(isTarget))) {
      aimAt(rows, campaign, account);
    }
    // Tied to the campaign by its uuid, unlike the rows above, which use the id.
    rows.add('attachments', {
      owner_id: owner,
      related_model_uuid: campaign.uuid,
      type_id: CAMPAIGN_DOCUMENT,
      title: `${plan.name}.pdf`,
      meta: [{ caption: plan.name }, { weight: 100 }],
    });
    return campaign;
  });
  // Relies on `added` having the order of `PLANS`.
  const [visited, stockCount, ...others] = added;
  return { visited, stockCount, promotions: others.filter((row) => row['type_id'] === CampaignType.SALES_PROMO) };
}
