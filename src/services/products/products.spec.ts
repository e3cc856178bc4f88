import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { Row } from '../../../dev-server/table';
import { Device } from '../../../testing/device';
import { keepHere, localTable, SENT } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { AccountLocalSegmentation, AccountSalesRegion } from '../../database/entities/accounts/account';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { PricingRuleType } from '../../database/entities/products/pricing-rule';
import { PricelistStatus } from '../../database/entities/products/pricelist';
import { ProductSegment, ProductStatus } from '../../database/entities/products/product';
import { SurveyQuestionType } from '../../database/entities/surveys/survey-question';
import { AppInformation } from '../../platform/app-information';
import { SyncDates } from '../../sync/sync-dates.service';
import { OfferedProductsService } from '../orders/offered-products.service';
import { filtersBelow, filterTree } from './filter-tree';
import { PricelistService } from './pricelist.service';
import { PricingRuleCalculationService } from './pricing-rule-calculation.service';
import { ProductProductColorService } from './product-product-color.service';
import { AccountProductClusterService } from '../accounts/account-product-cluster.service';
import { clusterPicture, clustersToCheck, PRODUCT_CLUSTER_NAMES } from './product-clusters';
import { ProductService } from './product.service';
import { VisitInstoreProductsService } from './visit-instore-products.service';

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend, [{ provide: AppInformation, useValue: { version: async () => 'sfa-1.0.0' } }]);
  app = await device.logIn('rep.sfa');
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

const keep = (table: string, rows: Record<string, unknown>[]) => keepHere(app, table, rows);
const idsHere = async (table: string) => (await localTable(app, table).find({})).map((row) => Reflect.get(row, 'id'));
const onBackend = (values: object) => backend.data.insert('products', record('products', values));

const ENDED = { valid_to: '2020-01-01' };
const COMING = { valid_from: '2999-01-01' };

describe('the products here', () => {
  it('are those of the price lists of orders, the next one too, and of survey questions', async () => {
    const products = app.get(ProductService);
    const sfa = { type_id: ProductSegment.SFA_APP };
    await keep('pricelists', [{ id: 1, ...sfa }, { id: 2, ...sfa, ...COMING }, { id: 3 }, { id: 5, ...sfa, ...ENDED }]);
    for (const pricelist_id of [1, 2, 3, 4, 5]) onBackend({ pricelist_id });
    await products.synchronizeOneWayP();
    expect(await idsHere('products')).toEqual([1, 2]);

    await keep('survey_questions', [{ id: 1, pricelist_id: 4 }, { id: 2 }]);
    await products.synchronizeOneWayP();
    expect(await idsHere('products')).toEqual([1, 2, 4]);
    expect((await products.findLocalP()).map(({ id }) => id)).toEqual([1, 4]);

    // The first morning of the next list, without a network.
    vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2999, 0, 1, 6));
    expect((await app.get(PricelistService).findSfaPricelist())?.id).toBe(2);
    expect((await products.findLocalP({ pricelist_id: 2 })).map(({ id }) => id)).toEqual([2]);
  });

  it('stay when they are inactive, are not offered then, and come back with all that belongs to them', async () => {
    const products = app.get(ProductService);
    const [first, second] = [1, 2].map(() => onBackend({ name: 'Paint' }));
    // One that has ended before it was ever here need not come, however often everything is read.
    onBackend({ name: 'Old', status_id: ProductStatus.INACTIVE });
    await products.synchronizeOneWayP();
    await keep('product_product_filters', [{ id: 1, product_id: first.id, product_filter_id: 11 }]);
    const offered = async () => [
      (await products.findLocalP()).length,
      await products.countWhereP(),
      (await products.getProductFilters({})).filterIds.length,
      await app.get(OfferedProductsService).hasUnfiltered(),
    ];
    expect(await offered()).toEqual([2, 2, 1, true]);

    const { initial } = app.get(SyncDates);
    const change = (product: Row, status_id: number) => backend.data.change('products', product.uuid, { status_id });
    change(first, ProductStatus.INACTIVE);
    await products.synchronizeOneWayP();
    expect(await offered()).toEqual([1, 1, 0, true]);
    change(second, ProductStatus.INACTIVE);
    await app.get(SyncDates).write(products.modelStorageKey, initial);
    await products.synchronizeOneWayP();
    const asked = vi.spyOn(backend, 'fetch');
    await products.synchronizeFromInitialDate();
    expect(asked).toHaveBeenCalledOnce();
    expect(await offered()).toEqual([0, 0, 0, false]);
    expect(await idsHere('products')).toEqual([first.id, second.id]);

    change(first, 160001);
    await products.synchronizeOneWayP();
    expect(await offered()).toEqual([1, 1, 1, false]);
    backend.data.remove('products', first.uuid);
    await products.synchronizeFromInitialDate();
    expect(await offered()).toEqual([0, 0, 0, false]);
    expect(await idsHere('products')).toEqual([first.id, second.id]);
  });

  it.each([
    ['has ended', ENDED],
    ['is still to begin', COMING],
    ['is closed', { status_id: PricelistStatus.INACTIVE }],
    ['was deleted', { deleted_at: '2020-01-01 10:00:00' }],
  ])('are not offered when their price list %s', async (_, values) => {
    await keep('pricelists', [{ id: 1 }, { id: 2, ...values }]);
    // The price list of the last one is not known here.
    await keep('products', [1, 2, 3].map((id) => ({ id, pricelist_id: id, name: 'Paint' }))); // prettier-ignore
    const products = app.get(ProductService);
    expect((await products.findLocalP()).map(({ id }) => id)).toEqual([1, 3]);
    expect((await products.getProductFilters({})).productIds).toEqual([1, 3]);
  });

  it('include what orders, answers and counts name, whatever its status and price list', async () => {
    await keep('pricelists', [{ id: 1, type_id: ProductSegment.SFA_APP }]);
    for (let id = 1; id <= 9; id++) onBackend({ status_id: ProductStatus.INACTIVE, pricelist_id: 9 });
    await keep('direct_order_products', [
      { id: 1, product_id: 1 },
      { id: 2, product_id: 2, deleted_at: '2020-01-01' },
    ]);
    const type_id = SurveyQuestionType.SINGLE_CHOICE_PRODUCT_DROPDOWN;
    await keep('survey_questions', [
      { id: 1, type_id },
      { id: 2, type_id: SurveyQuestionType.NUMBER },
    ]);
    await keep('survey_answers', ['3', '', '4'].map((answer, i) => ({ id: i, answer, survey_question_id: i === 2 ? 2 : 1 }))); // prettier-ignore
    const lists = ['[5]', '', '[6]'].map((stock_history_products_ids_stringfied) => ({ stock_history_products_ids_stringfied })); // prettier-ignore
    await keep('campaigns', lists.map((list, id) => ({ id, end_date: id < 2 ? '2999-01-01' : '2020-01-01', ...list }))); // prettier-ignore
    const long = '2010-01-01 10:00:00';
    backend.data.load('products', [{ ...backend.data.rows('products')[0], created_at: long, updated_at: long }]);
    await keep('direct_orders', [{ id: 1, campaign_id: 8 }]);
    await keep('campaigns', [
      { id: 8, products_ids_stringfied: '[7]' },
      { id: 9, products_ids_stringfied: '[9]' },
    ]);
    await keep('campaign_benefits', [{ id: 1, campaign_id: 8, product_id: 8 }]);
    await app.get(ProductService).synchronizeOneWayP();
    expect(await idsHere('products')).toEqual([]);

    const named = app.get(VisitInstoreProductsService);
    await named.synchronizeOneWayP();
    expect(await idsHere('products')).toEqual([1, 3, 5, 7, 8]);
    await keep('campaigns', [{ id: 0, end_date: '2020-01-01', ...lists[0] }]);
    const asked = vi.spyOn(backend, 'fetch');
    await named.synchronizeOneWayP();
    expect(asked).not.toHaveBeenCalled();
  });

  it('are asked for again while drafts or stock counts name them, since nobody hears otherwise what ends after its price list', async () => {
    const { OPEN, APPROVED } = ApprovalStatus;
    await keep('pricelists', [{ id: 1, type_id: ProductSegment.SFA_APP }, { id: 2, type_id: ProductSegment.SFA_APP, ...ENDED }]); // prettier-ignore
    await keep('direct_orders', [OPEN, APPROVED].map((approval_status_id, i) => ({ id: i + 1, approval_status_id }))); // prettier-ignore
    const products = [2, 2, 1, 1, 2].map((pricelist_id) => onBackend({ pricelist_id }));
    // The fourth is sold abroad alone, by a colleague.
    await keep('products', products.map(({ id, uuid, pricelist_id }, i) => ({ id, uuid, pricelist_id, ...(i === 3 && { deleted_at: SENT.created_at }) }))); // prettier-ignore
    await keep('direct_order_products', products.slice(0, 4).map(({ id }, i) => ({ id, product_id: id, direct_order_uuid: `direct_orders-${i === 1 ? 2 : 1}` }))); // prettier-ignore
    await keep('campaigns', [{ id: 1, end_date: '2999-01-01', stock_history_products_ids_stringfied: JSON.stringify([products[4].id]) }]); // prettier-ignore
    for (const { uuid } of products) backend.data.change('products', uuid, { status_id: ProductStatus.INACTIVE });
    await app.get(VisitInstoreProductsService).synchronizeOneWayP();
    const ended = await localTable(app, 'products').find({ status_id: ProductStatus.INACTIVE });
    const hidden = expect.any(String) as string;
    expect(ended).toMatchObject([0, 3, 4].map((i) => ({ id: products[i].id, deleted_at: i === 3 ? hidden : null })));
  });

  it('are found by text, filter, colour and store type, with what can still be chosen', async () => {
    await keep('products', [
      { id: 1, name: 'White gloss' },
      { id: 2, name: 'Glans', native_name: 'Gloss' },
      { id: 3, name: 'Matt' },
    ]);
    const links = [
      [
        'product_product_filters',
        'product_filter_id',
        [
          [1, 11],
          [1, 12],
          [2, 12],
          [3, 13],
        ],
      ],
      [
        'product_product_colors',
        'product_color_id',
        [
          [1, 21],
          [2, 21],
          [2, 22],
        ],
      ],
      [
        'product_store_types',
        'store_type_id',
        [
          [2, 31],
          [3, 31],
        ],
      ],
    ] as const;
    for (const [table, column, pairs] of links) {
      await keep(
        table,
        pairs.map(([product_id, other], i) => ({ id: i, product_id, [column]: other })),
      );
    }
    const search = (query: object) => app.get(ProductService).getProductFilters(query);
    const found = (productIds: number[], filterIds: number[], colorIds: number[]) => ({
      productIds,
      filterIds,
      colorIds,
    });
    expect(await search({})).toEqual(found([1, 2, 3], [11, 12, 13], [21, 22]));
    expect(await search({ productSearchTerm: 'gloss' })).toEqual(found([1, 2], [11, 12], [21, 22]));
    expect(await search({ productFilterIds: [12, 13] })).toEqual(found([1, 2, 3], [12, 13], [21, 22]));
    expect(await search({ productColorId: 22 })).toEqual(found([2], [12], [22]));
    expect(await search({ storeTypeId: 31, productFilterIds: [12] })).toEqual(found([2], [12], [21, 22]));
    expect(await search({ productSearchTerm: "x' OR 1=1 --" })).toEqual(found([], [], []));
    expect(await app.get(ProductProductColorService).findProductColorIdsByProduct({ productId: 2 })).toEqual([21, 22]);
  });
});

it.each(['a later read', 'a read of everything', 'a read after the dates were set back'])(
  'orders use no price list any more that is inactive since %s, and still know its name',
  async (how) => {
    const pricelists = app.get(PricelistService);
    const add = (name: string) =>
      backend.data.insert('pricelists', record('pricelists', { name, type_id: ProductSegment.SFA_APP }));
    const old = add('2023');
    await pricelists.synchronizeOneWayP();
    expect((await pricelists.findSfaPricelist())?.name).toBe('2023');
    backend.data.change('pricelists', old.uuid, { status_id: PricelistStatus.INACTIVE });
    const next = add('2024');
    const { initial } = app.get(SyncDates);
    if (how.includes('set back')) await app.get(SyncDates).write(pricelists.modelStorageKey, initial);
    if (how.includes('everything')) await pricelists.synchronizeFromInitialDate();
    else await pricelists.synchronizeOneWayP();
    expect((await pricelists.findSfaPricelist())?.name).toBe('2024');
    expect((await idsHere('pricelists')).sort()).toEqual([old.id, next.id]);
  },
);

it('comes in the colours that can be ordered today, whether the colour has ended or only its link', async () => {
  const ended = { valid_to: '2020-01-01' };
  const deleted = { deleted_at: '2020-01-01 10:00:00' };
  await keep('product_colors', [{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4, ...ended }, { id: 5, ...deleted }]);
  // The sixth is not on this device.
  const links = [{}, ended, deleted, {}, {}, {}].map((values, i) => ({ id: i + 1, product_id: 7, product_color_id: i + 1, ...values })); // prettier-ignore
  await keep('product_product_colors', [...links, { id: 7, product_id: 8, product_color_id: 4 }]);
  expect([...(await app.get(ProductProductColorService).findColorIds([7, 8, 9]))]).toEqual([[7, [1, 6]]]);
});

describe('the tree of filters', () => {
  const graph = { 1: [3, 2], 2: [4], 3: [], 4: [] };

  it('has the ways to all filters under its root', () => {
    const filters = [
      { id: 1, parent_id: 0 },
      { id: 3, parent_id: 1 },
      { id: 2, parent_id: 1 },
      { id: 4, parent_id: 2 },
      { id: 6, parent_id: 0 },
      { id: 7, parent_id: 6 },
    ];
    const parentPaths = { 1: [1], 2: [1, 2], 3: [1, 3], 4: [1, 2, 4] };
    expect(filterTree(1, filters)).toEqual({ graph, parentPaths });
  });

  it('gives a filter with all below it, once each', () => {
    expect([1, 2, 9].map((id) => filtersBelow(id, graph))).toEqual([[1, 2, 4, 3], [2, 4], [9]]);
  });
});

describe('the pricing rule of a purchase', () => {
  const discount = { pricing_rule_type_id: PricingRuleType.PERCENTAGE_DISCOUNT, account_id: 1 };
  const price = (date?: string) => app.get(PricingRuleCalculationService).getPricingRule(1, 0, 3, 4, date);

  it.each([
    ['2024-04-30', null],
    ['2024-05-01', 1],
    ['2024-05-31', 1],
    ['2024-06-01', null],
  ])('on %s is rule %s: its first and last day count, whatever time they have', async (date, id) => {
    const days = { start_date: '2024-05-01 09:00:00', end_date: '2024-05-31 00:00:00' };
    await keep('pricing_rules', [
      { id: 1, ...discount, product_id: 3, ...days },
      { id: 2, ...discount, product_id: 3, start_date: '', end_date: '2999-01-01' },
      { id: 3, ...discount, product_id: 3, ...days, deleted_at: '2024-05-01 00:00:00' },
    ]);
    expect((await price(date))?.id ?? null).toBe(id);
  });

  it('may be one for a group above that of the product, also when the groups go around in a circle', async () => {
    await keep('pricing_rules', [{ id: 1, ...discount, product_group_id: 6, start_date: '2020', end_date: '2999' }]);
    expect(await price()).toBeNull();
    await keep('product_groups', [
      { id: 4, parent_id: 5 },
      { id: 5, parent_id: 6 },
      { id: 6, parent_id: 4 },
    ]);
    expect((await price())?.id).toBe(1);
  });
});

describe('the clusters that a visit checks', () => {
  const { GUJARAT_AND_APT, KARNATAKA_AND_KERALA, MAHARASHTRA_AND_GOA, TAMIL_NADU } = AccountSalesRegion;
  const { CORVEX_POINT, GOLD } = AccountLocalSegmentation;

  it.each([
    [GUJARAT_AND_APT, null, [12, 2, 10, 11, 6]],
    [MAHARASHTRA_AND_GOA, GOLD, [12, 2, 10, 11, 6]],
    [TAMIL_NADU, CORVEX_POINT, [3, 12, 8, 6, 4]],
    [TAMIL_NADU, null, [3, 12, 2, 6, 4]],
    [KARNATAKA_AND_KERALA, CORVEX_POINT, [12, 10, 8, 6, 4]],
    [KARNATAKA_AND_KERALA, GOLD, [3, 12, 8, 10, 6]],
    [null, GOLD, []],
    [7, null, []],
  ])('in region %s and segment %s are %j', (region, segment, numbers) => {
    expect(clustersToCheck(region, segment)).toEqual(numbers.map((number) => PRODUCT_CLUSTER_NAMES[number - 1]));
  });

  it('are those that are here, in their order, with their pictures', async () => {
    await keep('accounts', [{ id: 1, region_of_sales_id: GUJARAT_AND_APT }]);
    const names = [2, 6, 10, 12].map((number) => PRODUCT_CLUSTER_NAMES[number - 1]);
    await keep(
      'product_clusters',
      names.map((name, i) => ({ id: i + 1, name })),
    );
    const clusters = await app.get(AccountProductClusterService).getAccountProductClusters(1);
    expect(clusters.map(({ name }) => name)).toEqual([names[3], names[0], names[2], names[1]]);
    expect(await app.get(AccountProductClusterService).getAccountProductClusters(2)).toEqual([]);
    expect([clusterPicture(names[3]), clusterPicture('Unknown')]).toEqual([`12.${names[3]}.jpg`, undefined]);
  });
});
