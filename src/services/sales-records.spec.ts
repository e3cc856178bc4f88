/*
 * Runs one test over a table of cases, each pairing a sync service with its table. A case says
 * which values make a row the user's, which do not, and what changes; `PARENTS` supplies the rows
 * that such a choice can depend on. The test loads the back end, lets the service read, changes a
 * row there and reads again; for tables that the user may send, it then edits a second row here
 * and sends it. `backend`, `device` and `app` are made anew before each test, so helpers that use
 * them work only once a test runs.
 */
import type { Injector, Type } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { DatabaseService } from '../database/database.service';
import { AccountOpportunityPhaseId } from '../database/entities/accounts/account-opportunity-phase';
import { ProductStatus } from '../database/entities/products/product';
import { TaskStatus } from '../database/entities/tasks/task';
import type { SyncableEntity } from '../database/entity';
import { LocalTable } from '../database/local-table';
import { entityClassOf } from '../database/tables';
import type { BaseRemoteModelService } from '../sync/base-remote-model.service';
import { MyAssortmentPlanService } from './accounts/my-assortment-plan.service';
import { CampaignBenefitService } from './campaigns/campaign-benefit.service';
import { CampaignProductService } from './campaigns/campaign-product.service';
import { CampaignTargetService } from './campaigns/campaign-target.service';
import { CampaignVisitService } from './campaigns/campaign-visit.service';
import { CampaignService } from './campaigns/campaign.service';
import { AccountOpportunityPhaseService } from './accounts/account-opportunity-phase.service';
import { AccountOpportunityService } from './accounts/account-opportunity.service';
import { OpportunityService } from './opportunities/opportunity.service';
import { DistributorStockService } from './orders/distributor-stock.service';
import { UserDistributorService } from './users/user-distributor.service';
import { SalesPromoContractOrderService } from './orders/sales-promo-contract-order.service';
import { SalesPromoContractService } from './orders/sales-promo-contract.service';
import { PricelistService } from './products/pricelist.service';
import { PricingRuleService } from './products/pricing-rule.service';
import { ProductColorService } from './products/product-color.service';
import { ProductGroupService } from './products/product-group.service';
import { ProductProductColorService } from './products/product-product-color.service';
import { ProductProductFilterService } from './products/product-product-filter.service';
import { ProductProductGroupService } from './products/product-product-group.service';
import { ProductStoreTypeService } from './products/product-store-type.service';
import { UnitTypeService } from './products/unit-type.service';
import { AccountProductClusterService } from './accounts/account-product-cluster.service';
import { MyAccountProductClusterService } from './accounts/my-account-product-cluster.service';
import { ProductClusterService } from './products/product-cluster.service';
import { ProductFilterService } from './products/product-filter.service';
import { ProductService } from './products/product.service';
import { ProjectByCountryService } from './projects/project-by-country.service';
import { ProjectService } from './projects/project.service';
import { modelType } from './system/model-type';
import { TaskService } from './tasks/task.service';

interface Case {
  type: Type<BaseRemoteModelService<SyncableEntity>>;
  table: string;
  /** Values of the rows that the user reads, and of some that are not his. */
  rows?: () => { read?: object; others: object[] };
  /** What a colleague changes on the back end, and the user here where he sends the table. */
  change: Record<string, unknown>;
  sends?: boolean;
}

const TIME = { created_at: '2024-05-01 10:00:00', updated_at: '2024-05-01 10:00:00' };
const USER = 'rep.quorvane';
/**
 * Rows that are to be read get the first two ids, and the others get ids from 900 on. 900 also
 * serves as the id of a foreign owner, account or campaign.
 */
const [MINE, ALSO_MINE, FOREIGN] = [101, 102, 900];
const ACCOUNT = modelType('Account');

let backend: Backend;
let device: Device;
let app: Injector;

/** The two rows that a user has before the others are read, such as his accounts; a third is only on the back end. */
const PARENTS: Record<string, (id: number) => object> = {
  // A function of the id, since `me` reads the back end, which does not exist yet when this table
  // is built.
  accounts: (id) => ({ owner_id: id === FOREIGN ? FOREIGN : me('id') }),
  campaigns: () => ({}),
  opportunities: (id) => ({ account_id: id }),
  products: (id) => ({ owner_id: id === FOREIGN ? FOREIGN : me('id') }),
  product_filters: (id) => ({ owner_id: id === FOREIGN ? FOREIGN : me('id') }),
  sales_promo_contracts: () => ({}),
  // Specification 101 is open and names project 101, so the id query of `ProjectService` finds 101
  // and 102 on the device, and not 900.
  specifications: (id) => ({ project_id: id, is_open: 1 }),
  visits: () => ({}),
};

/**
 * Looks the user up at each call, because the back end is new for each test. Without such a user
 * the call throws.
 */
const me = (column: string) => backend.data.rows('users').find(({ username }) => username === USER)![column] as number;
/**
 * The uuid follows from table and id: `row('tasks', 101, {})` gets 'tasks-101', by which the test
 * later finds the row. `values` come last and win over the id, the uuid and the times.
 */
const row = (table: string, id: number, values: object) =>
  record(table, { id, uuid: `${table}-${id}`, ...TIME, ...values }) as { uuid: string };
const local = (table: string) => new LocalTable(app.get(DatabaseService), entityClassOf(table), table);
/**
 * `sort` without a comparator compares numbers as text, which gives the right order here because
 * the ids under test have three digits.
 */
const idsHere = async (table: string) => (await local(table).find({})).map((each) => Reflect.get(each, 'id')).sort();

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn(USER);
  backend.data.load('users', [row('users', FOREIGN, { username: 'abroad', country_id: 1 })]);
});
afterEach(() => device.end());

const country = () => ({ country_id: me('country_id') });
const abroad = { country_id: 1 };
/**
 * For rows chosen by a parent: `of('campaign_id')` gives a row of campaign 101, which is on the
 * device, and one of campaign 900, which is only on the back end.
 */
const of = (column: string) => ({ read: { [column]: MINE }, others: [{ [column]: FOREIGN }] });
const task = { taskable_type: ACCOUNT, taskable_id: MINE, status_id: TaskStatus.PLANNED };
/**
 * Holds a year in spite of its name, the next one: in 2030 it is 2031, and `month - 2` is 2029,
 * the year before the current one.
 */
const month = new Date().getUTCFullYear() + 1;

const CASES: Case[] = [
  {
    type: OpportunityService,
    table: 'opportunities',
    rows: () => ({ read: { owner_id: me('id') }, others: [{ owner_id: 1 }] }),
    change: { name: 'New' },
    sends: true,
  },
  {
    type: AccountOpportunityPhaseService,
    table: 'account_opportunity_phases',
    rows: () => of('account_opportunity_id'),
    change: { phase_id: AccountOpportunityPhaseId.ANALYZE },
    sends: true,
  },
  { type: AccountOpportunityService, table: 'accounts', rows: () => ({ others: [{}] }), change: { name: 'New' } },
  { type: PricingRuleService, table: 'pricing_rules', change: { value: 7.5 } },
  { type: PricelistService, table: 'pricelists', change: { name: 'New' } },
  {
    type: MyAssortmentPlanService,
    table: 'assortment_plans',
    // The first of the others has the right account and a past year, the second a coming year and
    // a foreign account, so time and account are tested apart.
    rows: () => ({
      read: { account_id: MINE, year: month, month: 3500001 },
      others: [
        { account_id: MINE, year: month - 2, month: 3500012 },
        { account_id: FOREIGN, year: month, month: 3500001 },
      ],
    }),
    change: { total_value: 7 },
    sends: true,
  },
  {
    type: UserDistributorService,
    table: 'user_distributors',
    // The account is one that the device does not have, so the row can be read for its user alone.
    rows: () => ({ read: { user_id: me('id'), account_id: FOREIGN }, others: [{ user_id: 1 }] }),
    change: { account_id: MINE },
  },
  { type: DistributorStockService, table: 'distributor_stocks', change: { quantity: 7 } },
  {
    type: SalesPromoContractService,
    table: 'sales_promo_contracts',
    rows: () => of('account_id'),
    change: { is_complete: 1 },
    sends: true,
  },
  {
    type: SalesPromoContractOrderService,
    table: 'sales_promo_contract_orders',
    // These rows name their contract by uuid, not by id, so the text must match the one that `row`
    // builds.
    rows: () => ({
      read: { contract_uuid: `sales_promo_contracts-${MINE}` },
      others: [{ contract_uuid: `sales_promo_contracts-${FOREIGN}` }],
    }),
    change: { order_uuid: 'New' },
    sends: true,
  },
  {
    type: ProductService,
    table: 'products',
    // `read` is left out, so the rows to be read keep what `record` gives them, and the status
    // alone marks the other.
    rows: () => ({ others: [{ status_id: ProductStatus.INACTIVE }] }),
    change: { name: 'New' },
  },
  {
    type: ProductFilterService,
    table: 'product_filters',
    rows: () => ({ read: country(), others: [abroad] }),
    change: { name: 'New' },
  },
  {
    type: ProductProductFilterService,
    table: 'product_product_filters',
    rows: () => of('product_filter_id'),
    change: { product_id: 7 },
  },
  {
    type: ProductColorService,
    table: 'product_colors',
    rows: () => ({ read: country(), others: [abroad] }),
    change: { name: 'New' },
  },
  {
    type: ProductProductColorService,
    table: 'product_product_colors',
    rows: () => of('product_id'),
    change: { product_color_id: 7 },
  },
  { type: ProductGroupService, table: 'product_groups', change: { name: 'New' } },
  { type: ProductProductGroupService, table: 'product_product_groups', change: { product_id: 7 } },
  { type: ProductStoreTypeService, table: 'product_store_types', change: { product_id: 7 } },
  { type: UnitTypeService, table: 'unit_types', change: { name: 'New' } },
  { type: ProductClusterService, table: 'product_clusters', change: { name: 'New' } },
  {
    type: AccountProductClusterService,
    table: 'account_product_cluster',
    change: { is_available: 1 },
    sends: true,
  },
  {
    type: MyAccountProductClusterService,
    table: 'account_product_cluster',
    // Same table as in the case before, whose rows are all read; here a row of a foreign account
    // must stay out.
    rows: () => of('account_id'),
    change: { is_available: 1 },
  },
  { type: CampaignService, table: 'campaigns', change: { name: 'New' } },
  {
    type: CampaignTargetService,
    table: 'campaign_targets',
    // The id alone does not decide: the last row has the number of the user's account but is about
    // a contact.
    rows: () => ({
      read: { targetable_id: MINE, targetable_type: ACCOUNT },
      others: [
        { targetable_id: FOREIGN, targetable_type: ACCOUNT },
        { targetable_id: MINE, targetable_type: modelType('Contact') },
      ],
    }),
    change: { status_id: 7 },
  },
  { type: CampaignVisitService, table: 'campaign_visits', rows: () => of('campaign_id'), change: { subject: 'New' } },
  {
    type: CampaignProductService,
    table: 'campaign_products',
    rows: () => of('campaign_id'),
    change: { product_id: 7 },
  },
  {
    type: CampaignBenefitService,
    table: 'campaign_benefits',
    rows: () => of('campaign_id'),
    change: { product_id: 7 },
  },
  {
    type: ProjectService,
    table: 'projects',
    // Both have the same values. Project 900 is left out only because no open specification on the
    // device names it.
    rows: () => ({ read: country(), others: [country()] }),
    change: { name: 'New' },
  },
  {
    type: ProjectByCountryService,
    table: 'projects',
    rows: () => ({ read: country(), others: [abroad] }),
    change: { name: 'New' },
  },
  {
    type: TaskService,
    table: 'tasks',
    // Each of the others differs from `task` in one value: the account, the type or the status.
    rows: () => ({
      read: task,
      others: [
        { ...task, taskable_id: FOREIGN },
        { ...task, taskable_type: modelType('Contact') },
        { ...task, status_id: TaskStatus.COMPLETED },
      ],
    }),
    change: { subject: 'New' },
    sends: true,
  },
];

it.each(CASES)(
  '$type.name reads the rows of its user and what changes, and sends what the user may edit',
  async ({ type, table, rows: given, change, sends }) => {
    // A case without `rows` gets two rows with no special values and none to be left out.
    const { read = {}, others } = given?.() ?? { others: [] };
    for (const [name, values] of Object.entries(PARENTS)) {
      // The table under test is filled further down. Saving its rows on the device here would let
      // the check of the first read pass without any read.
      if (name === table) continue;
      const rows = [MINE, ALSO_MINE, FOREIGN].map((id) => row(name, id, values(id)));
      backend.data.load(name, rows);
      await local(name).save(rows.slice(0, 2));
    }
    backend.data.load(table, [
      ...[MINE, ALSO_MINE].map((id) => row(table, id, read)),
      ...others.map((values, i) => row(table, FOREIGN + i, values)),
    ]);

    const service = app.get(type);
    await service.synchronizeFirst(new Set());
    expect(await idsHere(table)).toEqual([MINE, ALSO_MINE]);

    const stored = (id: number) => service.getRepository().findOne({ id });
    // The colleague changes row 101 and the user below row 102, so neither change can pass for the
    // other.
    backend.data.change(table, `${table}-${MINE}`, change);
    // Some are not asked for again so soon.
    await app.get(type).synchronizeFromInitialDate();
    expect(await stored(MINE)).toMatchObject(change);

    if (!sends) return;
    await service.upsertLocalP({ uuid: (await stored(ALSO_MINE))!.uuid, ...change });
    await service.synchronizeP();
    expect(backend.data.row(table, `${table}-${ALSO_MINE}`)).toMatchObject(change);
    expect(await service.unsentUuids()).toEqual([]);
  },
);
