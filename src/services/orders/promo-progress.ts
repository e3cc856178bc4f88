import { readJson } from '../../core/read-json';
import type { Connection } from '../../database/connection';
import { Campaign, PromotionType } from '../../database/entities/campaigns/campaign';
import { CampaignBenefit } from '../../database/entities/campaigns/campaign-benefit';
import type { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import { Product } from '../../database/entities/products/product';
import { LocalTable } from '../../database/local-table';
import { amountOf, exact } from './order-amounts';

type Counted = Pick<Product, 'listprice' | 'volume'>;

/** A sales promotion with what its progress is counted by. */
export interface Promo {
  campaign: Pick<
    Campaign,
    'promotion_type_id' | 'promotion_target' | 'promotion_stack_limit' | 'promotion_number_of_benefits'
  > &
    Partial<Pick<Campaign, 'deleted_at' | 'products_ids_stringfied'>>;
  /** The products that have to be ordered, by id; undefined for one that is not on this device. */
  criteria: ReadonlyMap<number, Counted | undefined>;
  /** Ids of the products that are given for them. */
  benefits: ReadonlySet<number>;
}

/**
 * How far orders have come in their promotion. Each time that its target is reached anew earns one stack, up to a limit,
 * and each stack allows a number of benefits.
 */
export interface PromoProgress {
  /** What was ordered, in what the promotion counts: pieces, litres or money at list prices. */
  progress: number;
  /** What the next stack needs, or the last one when all are reached. */
  currentTarget: number;
  maxTarget: number;
  stacks: number;
  allowedBenefits: number;
  orderedBenefits: number;
}

export type CountedLine = Pick<DirectOrderProduct, 'product_id' | 'quantity' | 'is_benefit'>;

/**
 * The condition of order `t` that it is the order ?1 or was taken under the same contract: these reach the targets of
 * their promotion together. Fixed SQL.
 */
export const SHARING_PROMO =
  '(t.uuid = ?1 OR t.uuid IN (SELECT other.order_uuid FROM sales_promo_contract_orders AS own ' +
  'JOIN sales_promo_contract_orders AS other ON other.contract_uuid = own.contract_uuid ' +
  'WHERE own.order_uuid = ?1 AND own.deleted_at IS NULL AND other.deleted_at IS NULL))';

/** Counts all lines of the orders that share the promotion. */
export function promoProgress(promo: Promo | null, lines: readonly CountedLine[]): PromoProgress {
  const { campaign, criteria } = promo ?? NO_PROMO;
  const progress = lines
    .filter((line) => !line.is_benefit && criteria.has(line.product_id))
    .reduce(
      (sum, line) => sum + BigInt(line.quantity) * worthOf(campaign.promotion_type_id, criteria.get(line.product_id)),
      0n,
    );
  // Also those that the office has exchanged in the promotion since they were chosen.
  const benefits = lines.filter((line) => line.is_benefit);
  const target = exact(Number(campaign.promotion_target) || 0);
  const limit = BigInt(campaign.promotion_stack_limit ?? 0);
  const stacks = least(progress / (target || exact(1)), limit);
  return {
    progress: amountOf(progress),
    currentTarget: amountOf(target * least(stacks + 1n, limit)),
    maxTarget: amountOf(target * limit),
    stacks: Number(stacks),
    allowedBenefits: Number(stacks) * (campaign.promotion_number_of_benefits ?? 0),
    orderedBenefits: benefits.reduce((sum, { quantity }) => sum + quantity, 0),
  };
}

const NO_PROMO: Promo = {
  campaign: {
    promotion_type_id: null,
    promotion_target: null,
    promotion_stack_limit: null,
    promotion_number_of_benefits: null,
  },
  criteria: new Map(),
  benefits: new Set(),
};

const least = (a: bigint, b: bigint) => (a < b ? a : b);

/** What one unit counts. */
function worthOf(type: PromotionType | null, product: Counted | undefined): bigint {
  if (!product) return 0n;
  switch (type) {
    case PromotionType.QUANTITY:
      return exact(1);
    case PromotionType.VOLUME:
      return exact(product.volume);
    case PromotionType.VALUE:
      return exact(product.listprice);
    default:
      return 0n;
  }
}

/** The promotion of this id; null without one, or when it is not on this device or does not say what it counts. */
export async function readPromo(connection: Connection, campaignId: number | null | undefined): Promise<Promo | null> {
  if (!campaignId) return null;
  const campaign = await new LocalTable(connection, Campaign, 't').findOne({ id: campaignId });
  const ids = readJson<(number | string)[]>(campaign?.products_ids_stringfied || '[]');
  if (!campaign || !Array.isArray(ids)) return null;
  const products = await new LocalTable(connection, Product, 't').find({
    sql: 'id IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(ids.map(Number))],
  });
  const granted = await new LocalTable(connection, CampaignBenefit, 't').find({
    campaign_id: campaignId,
    deleted_at: null,
  });
  return {
    campaign,
    criteria: new Map(ids.map((id) => [Number(id), products.find((product) => product.id === Number(id))])),
    benefits: new Set(granted.map(({ product_id }) => product_id)),
  };
}
