/*
 * Checks which products and filters an order offers, using rows put straight into the local tables
 * of a logged-in device. The first test walks down a small tree of filters and combines it with a
 * search term, a colour and a store type; the second pins down the edges of the period for recent
 * orders.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { clock } from '../../core/clock';
import { OfferedProductsService, type ProductNarrowing } from './offered-products.service';

let device: Device;
let app: Injector;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

/**
 * Filters are reduced to their names, which keeps the expected values short and still shows their
 * order.
 */
const find = async (narrowing: Partial<ProductNarrowing>) => {
  const { idLists, filters, colorIds } = await app.get(OfferedProductsService).find({ term: '', ...narrowing });
  return { idLists, filters: filters.map(({ name }) => name), colorIds };
};

it('leads down the filters to the products that match', async () => {
  // A root may have 0 or null as its parent, and both kinds must show up at the top; the deleted
  // one must not.
  const filters = [
    { id: 1, name: 'Surface', parent_id: 0 },
    { id: 2, name: 'Wood', parent_id: 1 },
    { id: 3, name: 'Metal', parent_id: 1 },
    { id: 4, name: 'Place', parent_id: null },
    { id: 5, name: 'Gone', parent_id: null, deleted_at: '2024-05-01 10:00:00' },
  ];
  await keepHere(app, 'product_filters', filters);
  // Stain (1) is under Wood, Enamel (2) under Wood and Metal, Primer (4) directly under Place.
  // Brush (3) has only a link to 0, so it counts as unfiltered.
  const names = ['Stain', 'Enamel', 'Brush', 'Primer'];
  await keepHere(app, 'products', names.map((name, i) => ({ id: i + 1, name }))); // prettier-ignore
  const links = [[1, 2], [2, 2], [2, 3], [4, 4], [3, 0]].map(([product_id, product_filter_id]) => ({ product_id, product_filter_id })); // prettier-ignore
  await keepHere(app, 'product_product_filters', links);
  await keepHere(app, 'product_product_colors', [{ product_id: 2, product_color_id: 7 }]);
  await keepHere(app, 'product_store_types', [1, 3].map((product_id) => ({ product_id, store_type_id: 9 }))); // prettier-ignore

  expect(await find({})).toEqual({ idLists: [], filters: ['Place', 'Surface'], colorIds: [7] });
  // Only Enamel matches, and the paths to both of its filters lead through Surface, so Place is
  // dropped.
  expect((await find({ term: 'enam' })).filters).toEqual(['Surface']);
  expect(await find({ filterId: 1 })).toEqual({ idLists: [[1, 2]], filters: ['Metal', 'Wood'], colorIds: [7] });
  expect((await find({ filterId: 1, term: 'stain' })).filters).toEqual(['Wood']);
  expect((await find({ colorId: 7 })).idLists).toEqual([[2]]);
  // The lists are not intersected here: colour 7 within store type 9 finds nothing, product 3 is
  // unfiltered, and the stores sell 1 and 3.
  expect((await find({ colorId: 7, unfiltered: true, storeTypeId: 9 })).idLists).toEqual([[], [3], [1, 3]]);

  const offers = app.get(OfferedProductsService);
  expect([await offers.hasUnfiltered(), await offers.hasUnfiltered(9), await offers.hasUnfiltered(8)]).toEqual([true, true, false]); // prettier-ignore
});

it('knows what an account ordered in the last three months, though the last day is shorter', async () => {
  // Three months before 31 May would be 31 February, which becomes the 29th in 2024. The period
  // thus runs from 2024-02-29 00:00:00 to 2024-05-31 23:59:59.
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 31, 12));
  const orders = [
    { id: 1, updated_at: '2024-02-29 00:00:00' },
    { id: 2, updated_at: '2024-02-28 23:59:59' },
    { id: 3, updated_at: '2024-05-31 23:59:59', deleted_at: '2024-05-31 23:59:59' },
    { id: null, updated_at: '2024-05-30 10:00:00' },
    { id: 5, updated_at: '2024-05-30 10:00:00', account_id: 2 },
    { id: 6, updated_at: '2024-05-31 23:59:59' },
  ].map((order, i) => ({ account_id: 1, uuid: `order-${i}`, ...order }));
  await keepHere(app, 'direct_orders', orders);
  // Each order gets one product, numbered by its position, so the result [1, 6] tells which orders
  // counted: the first and last second of the period are in.
  await keepHere(app, 'direct_order_products', orders.map(({ uuid }, i) => ({ direct_order_uuid: uuid, product_id: i + 1 }))); // prettier-ignore
  expect((await find({ orderedBy: 1 })).idLists).toEqual([[1, 6]]);
});
