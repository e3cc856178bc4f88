/*
 * Runs the readiness check against the local tables of a test device whose backend starts empty.
 * Before each test one draft that lacks nothing is stored, so whatever is reported afterwards
 * comes from the rows that the test changed. Most tests read the result of `lacksStored`; the last
 * one reads an order through the `SHIP_TO` join alone. The device is ended after each test.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { ProductStatus } from '../../database/entities/products/product';
import { DirectOrderService } from './direct-order.service';
import { OrderReadiness, SHIP_TO } from './order-readiness.service';

/**
 * Two different ways to go: `GONE` marks a row as deleted, while `ENDED` gives it a last day,
 * which is over once the current UTC date is later.
 */
const GONE = { deleted_at: '2024-05-02 10:00:00' };
const ENDED = { valid_to: '2024-05-02' };

let device: Device;
let app: Injector;

/** A draft that is ready: six pieces in one of two colours, to be sent to another customer. */
beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
  await keepHere(app, 'products', [{ id: 3, name: 'Satin', pack_size: 6 }]);
  await keepHere(app, 'product_colors', [{ id: 1, name: 'Red' }, { id: 2, name: 'Blue' }]); // prettier-ignore
  await keepHere(app, 'product_product_colors', [1, 2].map((id) => ({ id, product_id: 3, product_color_id: id }))); // prettier-ignore
  await keepHere(app, 'accounts', [{ id: 8 }]);
  await keepHere(app, 'addresses', [{ id: 4, account_id: 8, address: 'Main street 1' }]);
  await keepHere(app, 'direct_orders', [{ id: 1, uuid: 'order', approval_status_id: ApprovalStatus.OPEN, delivery_address_id: 4 }]); // prettier-ignore
  const line = { direct_order_uuid: 'order', product_id: 3, product_color_id: 1, quantity: 6 };
  await keepHere(app, 'direct_order_products', [{ id: 1, ...line }]);
});
afterEach(() => device.end());

/**
 * Writes over a stored row by a uuid made of its table and id, such as 'products-3'. It relies on
 * the row being kept under that uuid, so it does not reach the order, which has a uuid of its own.
 */
const change = (table: string, id: number, values: object) =>
  localTable(app, table).save([{ uuid: `${table}-${id}`, ...values }]);

// The discontinued product also loses its pack size, yet only 'ended' is expected, since ended
// lines are left out of the other faults. Colour 7 has no row here and so no name, which turns
// 'endedColor' into 'color'. When only the links to the colours are gone, the colour itself is not
// known to have ended, and nothing is lacking.
it.each<[what: string, changes: [table: string, id: number, values: object][], lacks: string[]]>([
  ['nothing was ended', [], []],
  ['a product was discontinued', [['products', 3, { status_id: ProductStatus.INACTIVE, pack_size: 0 }]], ['ended']],
  ['the last day of a product has passed', [['products', 3, ENDED]], ['ended']],
  ['a product is only hidden here', [['products', 3, GONE]], []],
  ['a color is not made any more', [['product_colors', 1, ENDED]], ['endedColor']],
  ['its color was deleted before this device was new', [['direct_order_products', 1, { product_color_id: 7 }]], ['color']], // prettier-ignore
  ['no color is made any more', [1, 2].map((id) => ['product_colors', id, GONE]), ['endedColor']],
  ['a product comes without colors now', [1, 2].map((id) => ['product_product_colors', id, GONE]), []],
  ['the ship-to address was deleted', [['addresses', 4, GONE]], ['shipTo']],
  ['the ship-to address is hidden with its customer', [['addresses', 4, GONE], ['accounts', 8, GONE]], []], // prettier-ignore
])('tells what a draft lacks once %s', async (_, changes, lacks) => {
  for (const [table, id, values] of changes) await change(table, id, values);
  const found = await app.get(OrderReadiness).lacksStored('order');
  // Only the last part of the key is compared, so 'orderDetail.missing.ended' becomes 'ended'.
  expect(found.map(({ key }) => key.split('.').at(-1))).toEqual(lacks);
});

it('holds an order back for its own benefits of a deleted promotion, not for those of others', async () => {
  await keepHere(app, 'campaigns', [{ id: 5, products_ids_stringfied: '[]', ...GONE }]);
  const order = { campaign_id: 5, delivery_address_id: 4 };
  await keepHere(app, 'direct_orders', [
    { id: 1, uuid: 'order', approval_status_id: ApprovalStatus.OPEN, ...order },
    { id: 2, uuid: 'old', approval_status_id: ApprovalStatus.APPROVED, ...order },
  ]);
  // Both orders come under one contract, so the lines of either are looked at when the other is
  // checked.
  await keepHere(app, 'sales_promo_contract_orders', ['order', 'old'].map((order_uuid, id) => ({ id, order_uuid, contract_uuid: 'contract' }))); // prettier-ignore
  const lacks = async (direct_order_uuid: string) => {
    // The benefit is complete in itself, with one whole pack and a colour, and differs in kind
    // from the draft's own line. So only the deleted promotion can make it a lack, and only on the
    // order being checked.
    const benefit = { id: 2, product_id: 3, product_color_id: 1, quantity: 6, is_benefit: 1 };
    await keepHere(app, 'direct_order_products', [{ ...benefit, direct_order_uuid }]);
    return app.get(OrderReadiness).lacksStored('order');
  };
  expect(await lacks('old')).toEqual([]);
  expect(await lacks('order')).toEqual([{ key: 'orderDetail.missing.lessBenefits' }]);
});

it('goes on naming the address that a submitted order was sent to', async () => {
  await change('addresses', 4, GONE);
  // The address is deleted while the order is still a draft. Leaving the open status is what lets
  // the join find it again.
  await localTable(app, 'direct_orders').save([{ uuid: 'order', approval_status_id: ApprovalStatus.APPROVED }]);
  const order = await app.get(DirectOrderService).findOneLocalP({ uuid: 'order' }, [SHIP_TO]);
  expect(order).toMatchObject({ ship_to_address: 'Main street 1' });
});
