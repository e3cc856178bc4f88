import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import type { ReadyUser } from '../../dev-server/ready-users';
import { Device } from '../../testing/device';
import { keepHere, localTable } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { CustomToastService } from '../core/custom-toast.service';
import { UtilityService } from '../core/utility.service';
import { DatabaseService } from '../database/database.service';
import { QueueJob } from '../database/entities/system/queue-job';
import { AppInformation } from '../platform/app-information';
import { REQUEST_APPROVAL } from '../services/approvals/approvables';
import { DirectOrderApprovalService } from '../services/approvals/direct-order-approval.service';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { saveOrder } from '../services/orders/save-order';
import { SingleEntitySyncService } from './single-entity-sync.service';

const [OPEN, IN_APPROVAL, APPROVED, REJECTED, IN_CANCELATION] = [590001, 590002, 590003, 590004, 590005];
const CANCELLED = 6930004;
const ORDER = 'order';
const REQUEST = 'PUT direct-orders/order/request-approval';

/** The back end's clock. */
let now: number;
let backend: Backend;
let device: Device;
let app: Injector;
let toasts: string[];

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  now = Date.now();
  backend = createBackend({ empty: true, now: () => now });
  device = new Device(backend, [{ provide: AppInformation, useValue: { version: async () => 'sfa-4.2.0' } }]);
});
afterEach(() => device.end());

/** A draft with two lines that nobody has sent. */
async function takeOrder(username: ReadyUser = 'rep.sfa'): Promise<void> {
  app = await device.logIn(username);
  toasts = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => toasts.push(message.split('.').at(-1)!));
  const { id, uuid } = backend.data.insert('accounts', record('accounts', { name: 'Painter' }));
  await keepHere(app, 'accounts', [{ id, uuid, name: 'Painter' }]);
  await keepHere(app, 'addresses', [{ id: 1, address: 'Main street 1' }]);
  await keepHere(app, 'products', [1, 2, 3].map((id) => ({ id, pack_size: 1 }))); // prettier-ignore
  await orders().upsertLocalP(
    record('direct_orders', { uuid: ORDER, account_id: id, pricelist_id: 1, status_id: 6930001, delivery_address_id: 1 }), // prettier-ignore
  );
  await app.get(DirectOrderProductService).upsertLocalP([line('a', 1), line('b', 2)]);
}

const line = (uuid: string, product_id: number) =>
  record('direct_order_products', { uuid, product_id, direct_order_uuid: ORDER, quantity: 1 });
const orders = () => app.get(DirectOrderService);
const submit = () => orders().upsertLocalP({ uuid: ORDER, ...REQUEST_APPROVAL });
const runJob = (options = {}) =>
  app.get(SingleEntitySyncService).singleEntitySync({ table: 'direct_orders', uuid: ORDER, options }, new QueueJob({}));
const here = () => orders().findOneLocalP({ uuid: ORDER });
const there = () => backend.data.row('direct_orders', ORDER)!;
const linesHere = async () =>
  (await localTable(app, 'direct_order_products').find({})).map((row) => Reflect.get(row, 'uuid') as string).sort();
const linesThere = () => backend.data.rows('direct_order_products').map(({ uuid }) => uuid).sort(); // prettier-ignore

const colorOfThird = (id: number) => ({ id, product_id: 3, product_color_id: id });
const changeLine = (values: object) => localTable(app, 'direct_order_products').save([{ uuid: 'c', ...values }]);

/** Of a contract whose other order is still open. */
async function addBenefit(): Promise<void> {
  await changeLine({ is_benefit: 1 });
  await keepHere(app, 'direct_orders', [{ id: 90, uuid: 'other', approval_status_id: OPEN }]);
  const links = [ORDER, 'other'].map((order_uuid, id) => ({ id, order_uuid, contract_uuid: 'contract' }));
  await keepHere(app, 'sales_promo_contract_orders', links);
}

/** The queue tries a failed job again. */
async function runUntilDone(): Promise<void> {
  for (let tries = 0; tries < 5; tries++) if (await runJob().then(() => true, () => false)) return; // prettier-ignore
  throw new Error('The job never ends.');
}

const PLACES = Array.from({ length: 5 }, (_, after) => after);
it.each((['answer-lost', 'cut-off', 500] as FaultKind[]).flatMap((kind) => PLACES.map((after) => ({ kind, after }))))(
  'submits an order once and with all its lines, when request $after meets "$kind"',
  async ({ kind, after }) => {
    await takeOrder();
    await submit();
    backend.faults.add({ kind, after, times: 1 });
    await runUntilDone();
    const id = there().id;
    expect(there()).toMatchObject({ approval_status_id: IN_APPROVAL });
    expect(backend.data.rows('direct_order_products')).toMatchObject(Array(2).fill({ direct_order_id: id }));
    expect(backend.data.rows('approvals')).toHaveLength(2);
    expect(await here()).toMatchObject({ id, approval_status_id: IN_APPROVAL, request_approval: 0 });
    expect((await here())!.submitted_at).toBe(there()['submitted_at']);
    expect(await linesHere()).toEqual(linesThere());
    expect(await orders().unsentUuids()).toEqual([]);
    expect(toasts).toEqual(['orderSubmittedForApproval']);
  },
);

it('sends what is not refused, and does not submit an order that lacks a line there', async () => {
  await takeOrder();
  await submit();
  backend.refused.add('a');
  await expect(runJob()).rejects.toMatchObject({ status: 422 });
  expect(linesThere()).toEqual(['b']);
  expect([there()['approval_status_id'], (await here())!.request_approval]).toEqual([OPEN, 1]);
  expect(await orders().unsentUuids()).toEqual([ORDER]);
  backend.refused.clear();
  await runJob();
  expect(there()['approval_status_id']).toBe(IN_APPROVAL);
});

const CHANGES: [string, () => unknown][] = [
  ['another line', () => backend.data.insert('direct_order_products', line('c', 3))],
  ['another quantity', () => backend.data.change('direct_order_products', 'b', { quantity: 9 })],
  ['another price', () => backend.data.change('direct_order_products', 'b', { price: 50 })],
  ['a line less', () => backend.data.remove('direct_order_products', 'b')],
];
it.each(CHANGES.flatMap(([name, change]) => [false, true].map((isRead) => ({ name, change, isRead }))))(
  'takes the request back that another device has made untrue by $name (read before: $isRead), and keeps what both wrote',
  async ({ change, isRead }) => {
    await takeOrder();
    await runJob();
    await orders().upsertLocalP({ uuid: ORDER, customer_reference: 'Mine' });
    await submit();
    now += 60_000;
    backend.data.change('direct_orders', ORDER, { logistics_notes: 'Theirs' });
    change();
    const linesBefore = backend.data.rows('direct_order_products').map(({ uuid, quantity }) => [uuid, quantity]);
    const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
    if (isRead) await app.get(DirectOrderProductService).readLinesAgain(ORDER);

    await runJob();
    expect(there()).toMatchObject({ approval_status_id: OPEN, customer_reference: 'Mine', logistics_notes: 'Theirs' });
    expect(await here()).toMatchObject({ request_approval: 0, logistics_notes: 'Theirs' });
    expect(backend.data.rows('direct_order_products').map(({ uuid, quantity }) => [uuid, quantity])).toEqual(
      linesBefore,
    );
    expect(await linesHere()).toEqual(linesThere());
    const key = 'orderDetail.message.info.changedMeanwhile';
    expect(told.mock.calls).toEqual([[expect.objectContaining({ key, parameters: { name: 'Painter' } })]]);
    await submit();
    await runJob();
    expect(there()).toMatchObject({ approval_status_id: IN_APPROVAL, price: (await here())!.price });
    expect(await localTable(app, 'approvals').count(null)).toBe(2);
  },
);

it('submits an order though the back end keeps fewer decimals of its prices and discounts', async () => {
  await takeOrder();
  const prices = { price: 20826.125, user_discount_percentage: 12.3456 };
  await saveOrder(app.get(DatabaseService), ORDER, { lines: ['a', 'b'].map((uuid) => ({ uuid, ...prices })) });
  await submit();
  const { fetch } = backend;
  backend.fetch = async (request) => {
    const answer = await fetch(request);
    for (const { uuid, price } of backend.data.rows('direct_order_products')) {
      const kept = { price: 20826.13, user_discount_percentage: 12.35 };
      if (price === prices.price) backend.data.change('direct_order_products', uuid, kept);
    }
    return answer;
  };
  backend.faults.add({ kind: 500, match: REQUEST, times: 1 });
  await expect(runJob()).rejects.toThrow();
  now += 60_000;
  await runJob();
  expect([there()['approval_status_id'], toasts]).toEqual([IN_APPROVAL, ['orderSubmittedForApproval']]);
});

it.each([
  ['a line without a colour', 'color', () => keepHere(app, 'product_product_colors', [4, 5].map(colorOfThird))],
  ['pieces that fill no packs', 'packs', () => keepHere(app, 'products', [{ id: 3, pack_size: 6 }])],
  ['a product that is there already', 'duplicate', () => changeLine({ product_id: 1 })],
  ['a benefit before its time', 'benefitOrder', () => addBenefit()],
] as const)('does not submit what another device made unfit, here with %s', async (_, lack, spoil) => {
  await takeOrder();
  await runJob();
  await submit();
  backend.data.insert('direct_order_products', line('c', 3));
  await app.get(DirectOrderProductService).readLinesAgain(ORDER);
  await spoil();
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  await runJob();
  expect([there()['approval_status_id'], (await here())!.request_approval]).toEqual([OPEN, 0]);
  expect(told.mock.calls).toEqual([[expect.objectContaining({ key: 'orderDetail.message.info.notSubmitted' })]]);
  expect(told.mock.calls[0][0].parameters).toMatchObject({
    name: 'Painter',
    missing: expect.stringContaining(lack),
  });
});

it('sends what was changed of an order whose lines cannot be read, and submits it once they can', async () => {
  await takeOrder();
  await runJob();
  await orders().upsertLocalP({ uuid: ORDER, customer_reference: 'Mine' });
  await submit();
  backend.faults.add({ kind: 500, match: 'GET direct-order-products', times: 1 });
  await expect(runJob()).rejects.toMatchObject({ status: 500 });
  expect(there()).toMatchObject({ approval_status_id: OPEN, customer_reference: 'Mine' });
  await runJob();
  expect(there()['approval_status_id']).toBe(IN_APPROVAL);
});

it('tells whose order is a draft again since its promotion has ended, and its benefits with it', async () => {
  await takeOrder();
  await keepHere(app, 'campaigns', [{ id: 5 }]);
  await localTable(app, 'direct_order_products').save([{ uuid: 'b', is_benefit: 1 }]);
  await orders().upsertLocalP({ uuid: ORDER, campaign_id: 5 });
  await submit();
  await localTable(app, 'campaigns').save([{ uuid: 'campaigns-5', deleted_at: '2024-05-02 10:00:00' }]);
  await runJob();
  expect([linesThere(), there()['approval_status_id'], (await here())!.request_approval]).toEqual([['a'], OPEN, 0]);
  expect(toasts).toEqual(['changedMeanwhile']);
});

it('leaves an order with the price of all lines when two devices changed different ones', async () => {
  await takeOrder();
  await runJob();
  now += 2000;
  backend.data.change('direct_order_products', 'a', { quantity: 5, price: 10 });
  backend.data.change('direct_orders', ORDER, { price: 50 });
  await saveOrder(app.get(DatabaseService), ORDER, { lines: [{ uuid: 'b', quantity: 3, price: 10 }] });
  await runJob();
  expect([there()['price'], (await here())!.price, await orders().unsentUuids()]).toEqual([80, 80, []]);
});

it('keeps what was sent of the lines while they were read again', async () => {
  await takeOrder();
  await runJob();
  const { fetch } = backend;
  backend.fetch = async (request) => {
    const answer = await fetch(request);
    backend.fetch = fetch;
    await localTable(app, 'direct_order_products').save([{ uuid: 'a', quantity: 7 }, line('c', 3)]);
    await runJob();
    return answer;
  };
  await app.get(DirectOrderProductService).readLinesAgain(ORDER);
  expect(await linesHere()).toEqual(['a', 'b', 'c']);
  expect(await localTable(app, 'direct_order_products').findOne({ uuid: 'a' })).toMatchObject({ quantity: 7 });
});

it('leaves a line out of the price that was removed on another device while it was changed here', async () => {
  await takeOrder();
  await runJob();
  now += 2000;
  backend.data.remove('direct_order_products', 'a');
  const lines = ['a', 'b'].map((uuid) => ({ uuid, quantity: 3, price: 10 }));
  await saveOrder(app.get(DatabaseService), ORDER, { lines });
  await runJob();
  expect([await linesHere(), there()['price'], (await here())!.price]).toEqual([['b'], 30, 30]);
  expect(await orders().unsentUuids()).toEqual([]);
});

it('creates a line again whose uuid the back end does not take any more', async () => {
  await takeOrder();
  await submit();
  const { fetch } = backend;
  const message = "SQLSTATE[23000]: Integrity constraint violation: 1062 Duplicate entry 'a'";
  backend.fetch = async (request) =>
    request.url.endsWith('/direct-order-products/a') ? Response.json({ message }, { status: 500 }) : fetch(request);
  await runJob();
  expect(linesThere()).toHaveLength(2);
  expect(linesThere()).not.toContain('a');
  expect(await linesHere()).toEqual(linesThere());
  expect(there()['approval_status_id']).toBe(IN_APPROVAL);
});

it('keeps a new line that the database of the back end turns down for another reason than its uuid', async () => {
  await takeOrder();
  const { fetch } = backend;
  const message = "SQLSTATE[23000]: Integrity constraint violation: 1048 Column 'price' cannot be null";
  backend.fetch = async (request) =>
    request.url.endsWith('/direct-order-products/a') ? Response.json({ message }, { status: 500 }) : fetch(request);
  await runJob().catch(() => undefined);
  expect(await linesHere()).toContain('a');
});

it('keeps the wish to submit through a read, and through a refusal that the user is told', async () => {
  await takeOrder();
  await submit();
  backend.faults.add({ kind: 422, match: REQUEST, times: 3 });
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  await runJob();
  // Whoever submits it anew hears of it again, but not whenever the app tries by itself.
  await runJob({ isRepeated: true });
  expect(told).toHaveBeenCalledTimes(1);
  await runJob();
  expect(told).toHaveBeenCalledTimes(2);
  expect(told.mock.lastCall![0].parameters).toEqual({ name: 'Painter', id: there().id });
  expect(toasts).toContain('noOrderHandler');
  backend.data.change('direct_orders', ORDER, { customer_reference: 'Theirs' });
  await orders().synchronizeOneWayP();
  expect(await here()).toMatchObject({ customer_reference: 'Theirs', request_approval: 1, approval_status_id: OPEN });
  await orders().synchronizeFirst(new Set());
  expect(await here()).toMatchObject({ request_approval: 1 });
  const ended = vi.spyOn(app.get(UtilityService), 'endNotices');
  await runJob();
  expect(there()['approval_status_id']).toBe(IN_APPROVAL);
  expect(ended).toHaveBeenCalledWith([ORDER]);
});

it.each([false, true])('cancels an approved order, and nothing else leaves (answer lost: %s)', async (isLost) => {
  await takeOrder('telesales.sfa');
  await submit();
  await runJob();
  expect(toasts).toEqual(['orderSubmittedEmail']);
  await orders().upsertLocalP({ uuid: ORDER, request_cancellation: 1, cancellation_reason: 'Twice' });
  if (isLost) backend.faults.add({ kind: 'answer-lost', match: 'PUT', times: 1 });
  const asked = vi.spyOn(backend, 'fetch');
  await runUntilDone();
  expect(asked.mock.calls.filter(([{ method }]) => !['GET', 'PUT'].includes(method))).toEqual([]);
  expect(there()).toMatchObject({ approval_status_id: IN_CANCELATION, cancellation_reason: 'Twice' });
  expect(await here()).toMatchObject({ approval_status_id: IN_CANCELATION, request_cancellation: 0 });
  expect(await orders().unsentUuids()).toEqual([]);
});

it.each([
  { cancelled: null, told: ['cancellationRefused'] },
  { cancelled: '2024-05-01 10:00:00', told: [] },
])('ends a request for cancellation that is refused, cancelled before: $cancelled', async ({ cancelled, told }) => {
  await takeOrder('telesales.sfa');
  await submit();
  await runJob();
  toasts = [];
  await orders().upsertLocalP({ uuid: ORDER, request_cancellation: 1, cancellation_reason: 'Twice' });
  backend.data.change('direct_orders', ORDER, { sent_cancellation_at: cancelled });
  backend.faults.add({ kind: 422, match: 'PUT', times: 1 });
  await runJob();
  const kept = { approval_status_id: APPROVED, cancellation_reason: null, sent_cancellation_at: cancelled };
  expect(await here()).toMatchObject({ ...kept, request_cancellation: 0 });
  expect([toasts, await orders().unsentUuids()]).toEqual([told, []]);
});

it.each([IN_CANCELATION, REJECTED])(
  'asks for no cancellation of an order that is no longer approved: %i',
  async (status) => {
    await takeOrder('telesales.sfa');
    await submit();
    await runJob();
    await orders().upsertLocalP({ uuid: ORDER, request_cancellation: 1, cancellation_reason: 'Twice' });
    now += 60_000;
    backend.data.change('direct_orders', ORDER, { approval_status_id: status, cancellation_reason: 'Theirs' });
    await orders().synchronizeOneWayP();
    await runJob();
    expect(await here()).toMatchObject({ approval_status_id: status, request_cancellation: 0 });
    expect([(await here())!.cancellation_reason, await orders().unsentUuids()]).toEqual(['Theirs', []]);
  },
);

it('ends a request for cancellation with its order, which was deleted there', async () => {
  await takeOrder('telesales.sfa');
  await submit();
  await runJob();
  toasts = [];
  await orders().upsertLocalP({ uuid: ORDER, request_cancellation: 1, cancellation_reason: 'Twice' });
  backend.data.remove('direct_orders', ORDER);
  await runJob();
  expect([await here(), await linesHere(), await orders().unsentUuids(), toasts]).toEqual([null, [], [], ['records']]);
});

it('shows an order as cancelled that was cancelled at once', async () => {
  await takeOrder('telesales.sfa');
  await submit();
  await runJob();
  await orders().upsertLocalP({ uuid: ORDER, request_cancellation: 1, cancellation_reason: 'Twice' });
  const { fetch } = backend;
  backend.fetch = async (request) => {
    const answer = await fetch(request);
    if (request.method !== 'PUT') return answer;
    const cancelled = { status_id: CANCELLED, sent_cancellation_at: '2024-05-01 10:00:00' };
    return Response.json({ data: backend.data.change('direct_orders', ORDER, cancelled) });
  };
  await runJob();
  expect(await here()).toMatchObject({ status_id: CANCELLED, sent_cancellation_at: '2024-05-01 10:00:00' });
  expect(await orders().unsentUuids()).toEqual([]);
});

it('hands an order to order handling once the back end has all of it', async () => {
  await takeOrder('deco.quorvane');
  await orders().addDirectOrderToHandling({ uuid: ORDER });
  backend.refused.add('a');
  await expect(runJob()).rejects.toThrow();
  expect(there()['sent_to_external_at']).toBeFalsy();
  backend.refused.clear();
  await runJob();
  expect(there()['sent_to_external_at']).toBeTruthy();
});

it('hands an order over with a line that was stored without an answer and deleted there', async () => {
  await takeOrder('deco.quorvane');
  await runJob();
  await app.get(DirectOrderProductService).upsertLocalP(line('late', 3));
  backend.faults.add({ kind: 'answer-lost', match: 'PATCH direct-order-products', times: 1 });
  await expect(runJob()).rejects.toThrow();
  backend.data.remove('direct_order_products', 'late');
  await orders().addDirectOrderToHandling({ uuid: ORDER });
  await runJob();
  expect(there()['sent_to_external_at']).toBeTruthy();
  expect(linesThere()).toHaveLength(3);
});

it('removes a line that was added late, stored without an answer and deleted there', async () => {
  await takeOrder();
  await runJob();
  await app.get(DirectOrderProductService).upsertLocalP(record('direct_order_products', { uuid: 'late', direct_order_uuid: ORDER })); // prettier-ignore
  backend.faults.add({ kind: 'answer-lost', match: 'PATCH direct-order-products', times: 1 });
  await expect(runJob()).rejects.toThrow();
  backend.data.remove('direct_order_products', 'late');
  await runJob();
  expect(await linesHere()).toEqual(['a', 'b']);
});

it.each([
  ['approve', APPROVED, 'orderApproved'],
  ['reject', REJECTED, 'orderRejected'],
])('tells the user of an order that somebody chose to %s', async (decision, status, toast) => {
  await takeOrder();
  await submit();
  await runJob();
  const approvals = app.get(DirectOrderApprovalService);
  await approvals.synchronizeOneWayP();
  await approvals.updateOrdersInApproval({ uiFeedback: true });
  now += 60_000;
  const body = JSON.stringify({ comment: 'Too much' });
  await backend.fetch(
    new Request(`http://localhost/backends/control/orders/${ORDER}/${decision}`, { method: 'POST', body }),
  );
  await approvals.updateOrdersInApproval({ uiFeedback: true });
  await approvals.updateOrdersInApproval({ uiFeedback: true });
  await vi.waitFor(() => expect(toasts).toEqual(['orderSubmittedForApproval', toast]));
  expect((await here())!.approval_status_id).toBe(status);
  expect(await orders().unsentUuids()).toEqual([]);
  // The decided step is still to be read, though the order no longer waits.
  await approvals.synchronizeOneWayP();
  expect(await approvals.findLocalP({ comment: 'Too much' })).toHaveLength(1);
});

it.each([404, 500] as const)('leaves an order to its user when its submission is answered with %i', async (kind) => {
  await takeOrder();
  await submit();
  backend.faults.add({ kind, match: REQUEST });
  await expect(runJob()).rejects.toMatchObject({ status: kind });
  const { written } = await saveOrder(app.get(DatabaseService), ORDER, { removed: ['b'] });
  expect(written).toEqual([ORDER]);
});

it('tells of a rejection whose request was never answered, and submits nothing again', async () => {
  await takeOrder();
  await submit();
  backend.faults.add({ kind: 'answer-lost', match: REQUEST, times: 1 });
  await expect(runJob()).rejects.toThrow();
  const url = `http://localhost/backends/control/orders/${ORDER}/reject`;
  await backend.fetch(new Request(url, { method: 'POST', body: JSON.stringify({ comment: 'Too much' }) }));
  await runJob();
  expect([there()['approval_status_id'], (await here())!.approval_status_id]).toEqual([REJECTED, REJECTED]);
  expect(backend.data.rows('approvals')).toHaveLength(2);
  expect(toasts).toEqual(['orderRejected']);
});

it('deletes an order with its lines', async () => {
  await takeOrder();
  await runJob();
  await orders().deleteP((await here())!);
  expect(await linesHere()).toEqual(['a', 'b']);
  await runJob();
  expect([there().deleted_at, await here(), await linesHere()]).toEqual([expect.any(String), null, []]);
});
