import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, localTable, SENT } from '../../../../testing/local-rows';
import { CustomToastService } from '../../../core/custom-toast.service';
import { DatabaseService } from '../../../database/database.service';
import { ApprovalStatus } from '../../../database/entities/approvals/approval';
import { PromotionType } from '../../../database/entities/campaigns/campaign';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import type { DirectOrderProduct } from '../../../database/entities/orders/direct-order-product';
import { Product } from '../../../database/entities/products/product';
import { REQUEST_APPROVAL } from '../../../services/approvals/approvables';
import { StackProgressBarService } from '../../../services/orders/stack-progress-bar.service';
import { JobQueueService } from '../../../sync/queue/job-queue.service';
import { OrderChangesService } from './order-changes.service';
import { PromoQuantities } from './promotion/promo-quantities';

const { OPEN, APPROVED } = ApprovalStatus;
const EARNING = { product_id: 1, price: 10 };
const BENEFIT = { product_id: 9, price: 100, is_benefit: 1, total_discount_percentage: 99 };

let device: Device;
let app: Injector;
let changes: OrderChangesService;

/** Three orders of a contract that gives one benefit for twelve pieces: 24 pieces, and one benefit on each. */
beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
  changes = app.get(OrderChangesService);
  const uuids = ['own', 'other', 'approved'];
  await keepHere(app, 'direct_orders', uuids.map((uuid, i) => ({ id: i + 1, uuid, campaign_id: 5, approval_status_id: uuid === 'approved' ? APPROVED : OPEN, price: 1 }))); // prettier-ignore
  await keepHere(app, 'sales_promo_contract_orders', uuids.map((order_uuid, i) => ({ id: i + 1, order_uuid, contract_uuid: 'contract' }))); // prettier-ignore
  await keepHere(app, 'direct_order_products', [
    { id: 1, uuid: 'earning', direct_order_uuid: 'own', quantity: 24, ...EARNING },
    ...uuids.map((uuid, i) => ({ id: i + 2, uuid: `for-${uuid}`, direct_order_uuid: uuid, quantity: 1, ...BENEFIT })),
  ]);
  await keepHere(app, 'products', [{ id: 1 }, { id: 9 }]);
  await keepHere(app, 'campaign_benefits', [{ id: 1, campaign_id: 5, product_id: 9 }]);
  const promotion = { promotion_type_id: PromotionType.QUANTITY, promotion_target: '12', promotion_number_of_benefits: 2, promotion_stack_limit: 4 }; // prettier-ignore
  await keepHere(app, 'campaigns', [{ id: 5, products_ids_stringfied: '[1]', ...promotion }]);
});
afterEach(() => device.end());

const prices = async () => {
  const orders = (await localTable(app, 'direct_orders').find({})) as unknown as DirectOrder[];
  return Object.fromEntries(orders.map(({ uuid, price }) => [uuid, price]));
};
const benefits = async () => {
  const lines = await localTable(app, 'direct_order_products').find({ is_benefit: 1, deleted_at: null });
  return (lines as unknown as DirectOrderProduct[]).map(({ uuid }) => uuid).sort();
};

it('writes the total with each change of lines, or nothing of both', async () => {
  const lines = [
    { uuid: 'earning', quantity: 36, user_discount_percentage: 0.5 },
    { ...EARNING, quantity: 1 },
  ];
  vi.spyOn(app.get(DatabaseService), 'run').mockRejectedValueOnce(new Error('No room'));
  await expect(changes.save('own', { lines })).rejects.toThrow('No room');
  expect([await prices(), await localTable(app, 'direct_order_products').count(null)]).toEqual([{ own: 1, other: 1, approved: 1 }, 4]); // prettier-ignore

  await Promise.all([changes.save('own', { lines }), changes.save('own', { removed: ['for-own'] })]);
  expect(await prices()).toEqual({ own: 368.2, other: 1, approved: 1 });
  expect(await localTable(app, 'direct_order_products').findOne({ uuid: 'earning' })).toMatchObject({ total_discount_percentage: 0.5 }); // prettier-ignore
  // A change of a line that is gone brings nothing back.
  await changes.save('own', { lines: [{ uuid: 'for-own', quantity: 8 }] });
  expect(await benefits()).toEqual(['for-approved', 'for-other']);
  expect(await changes.save('approved', { lines })).toBe(false);
});

it('takes benefits away that a change no longer allows, in open orders alone, which then leave', async () => {
  const queue = app.get(JobQueueService);
  const all = ['for-approved', 'for-other', 'for-own'];
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 30 }] });
  expect([await benefits(), await queue.isOnQueue('single_sync_direct_orders')]).toEqual([all, false]);
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 12 }] });
  expect([await benefits(), await prices()]).toEqual([['for-approved'], { own: 120, other: 0, approved: 1 }]);
  expect(await queue.isOnQueue('single_sync_direct_orders')).toBe(true);
});

it('owes a deleted promotion nothing in open orders, and takes all its benefits off them with the next change', async () => {
  await localTable(app, 'campaigns').save([{ uuid: 'campaigns-5', deleted_at: '2024-05-02 10:00:00' }]);
  const promos = app.get(StackProgressBarService);
  expect(await promos.ofOrder({ uuid: 'own', campaign_id: 5 })).toMatchObject({ currentTarget: 0, allowedBenefits: 0 });
  // Those that were submitted go on showing what it was.
  expect([await promos.readPromo(5, { isOpen: true }), (await promos.readPromo(5))?.criteria.size]).toEqual([null, 1]);
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 30 }] });
  expect(await benefits()).toEqual(['for-approved']);
});

it('counts a benefit that the office has exchanged since', async () => {
  await localTable(app, 'campaign_benefits').remove(['campaign_benefits-1']);
  await keepHere(app, 'campaign_benefits', [{ id: 2, campaign_id: 5, product_id: 8 }]);
  await changes.save('own', { lines: [{ ...BENEFIT, uuid: 'new', product_id: 8, quantity: 1 }] });
  await changes.save('own', { endsSurplus: true });
  expect(await benefits()).toHaveLength(4);
  await changes.save('own', { lines: [{ uuid: 'new', quantity: 2 }] });
  await changes.save('own', { endsSurplus: true });
  expect(await benefits()).toEqual(['for-approved']);
});

it('keeps benefits that were chosen anew for fewer pieces', async () => {
  await keepHere(app, 'direct_orders', [{ id: 4, uuid: 'alone', campaign_id: 5, approval_status_id: OPEN }]);
  const ofOrder = { direct_order_uuid: 'alone' };
  await keepHere(app, 'direct_order_products', [
    { id: 5, uuid: 'pieces', ...ofOrder, quantity: 24, ...EARNING },
    { id: 6, uuid: 'brushes', ...ofOrder, ...BENEFIT, quantity: 2 },
    { id: 7, uuid: 'rollers', ...ofOrder, ...BENEFIT, quantity: 2, product_id: 8 },
  ]);
  await keepHere(app, 'campaign_benefits', [{ id: 2, campaign_id: 5, product_id: 8 }]);
  const promos = app.get(StackProgressBarService);
  const lines = await promos.linesSharing('alone');
  const quantities = new PromoQuantities(await promos.readPromo(5), lines, 'alone');
  quantities.choose('criteria', new Product({ id: 1, pack_size: 1 }), 12);
  quantities.choose('benefits', new Product({ id: 9, pack_size: 1 }), 2);
  await changes.save('alone', quantities.changesOf(lines));
  const left = await promos.linesSharing('alone');
  expect(Object.fromEntries(left.map(({ uuid, quantity }) => [uuid, quantity]))).toEqual({ pieces: 12, brushes: 2 });
});

it.each(['campaigns', 'products'])('takes no benefits away while %s are missing here', async (table) => {
  await localTable(app, table).remove([`${table}-${table === 'campaigns' ? 5 : 1}`]);
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 1 }], endsSurplus: true });
  expect(await benefits()).toHaveLength(3);
});

// Of other markets it is never here.
it.each(['1 and 2', null])('takes no benefits away while it is not known which products count: %s', async (list) => {
  await localTable(app, 'campaigns').save([{ uuid: 'campaigns-5', products_ids_stringfied: list }]);
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 1 }], endsSurplus: true });
  expect(await benefits()).toHaveLength(3);
});

it('leaves benefits that were too many before until the order is submitted or its promotion changes', async () => {
  await localTable(app, 'direct_order_products').save([{ uuid: 'earning', quantity: 12, ...SENT, noRefreshUpdateAt: true }]); // prettier-ignore
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 14 }] });
  expect(await benefits()).toHaveLength(3);
  await changes.save('own', { order: { campaign_id: 6 } });
  expect(await benefits()).toEqual(['for-approved', 'for-other']);
  await changes.save('other', { lines: [{ ...BENEFIT, quantity: 2 }] });
  await changes.save('other', { endsSurplus: true });
  expect(await benefits()).toEqual(['for-approved']);
});

it('takes the request for approval back with a change of what was submitted, and with nothing else', async () => {
  const toasts: string[] = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => toasts.push(message.split('.').at(-1)!));
  const requests = async () => {
    const orders = (await localTable(app, 'direct_orders').find({})) as unknown as DirectOrder[];
    return Object.fromEntries(orders.map(({ uuid, request_approval }) => [uuid, request_approval]));
  };
  const ended: unknown[] = [];
  app.get(CustomToastService).ended$.subscribe((cause) => ended.push(cause));
  for (const uuid of ['own', 'other']) await changes.save(uuid, { order: REQUEST_APPROVAL });
  await changes.save('own', {});
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 24 }], order: { campaign_id: 5 } });
  expect([await requests(), toasts]).toEqual([{ own: 1, other: 1, approved: 0 }, []]);
  await changes.save('own', { order: { customer_support_notes: 'Ring twice' } });
  expect(await requests()).toEqual({ own: 0, other: 1, approved: 0 });
  // What was said of its request is over.
  expect(ended).toEqual(['own']);
  await changes.save('own', { order: REQUEST_APPROVAL });
  // The other order loses its benefits as well.
  await changes.save('own', { lines: [{ uuid: 'earning', quantity: 1 }] });
  expect(await requests()).toEqual({ own: 0, other: 0, approved: 0 });
  await vi.waitFor(() => expect(toasts).toEqual(['requestTakenBack', 'benefitsRemoved', 'requestTakenBack']));
});

it('tells that a change came too late, but not that there was none to save', async () => {
  const toasts: unknown[] = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ key }) => toasts.push(key));
  expect(await changes.save('approved', {})).toBe(false);
  expect(await changes.save('approved', { order: { customer_support_notes: 'Ring twice' } })).toBe(false);
  await vi.waitFor(() => expect(toasts).toEqual(['orderDetail.message.info.changeNotSaved']));
});
