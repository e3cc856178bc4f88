/*
 * Tests `OpenOrder`, `OrderSteps` and the page on a test device with local tables and a backend of
 * its own, while dialogs, pickers, notices and the way back are mocks. Each test starts with an
 * open order of one line: 6 pieces at 10, in packs of 6, so 60 in total. The tests change it
 * through `OpenOrder`, start a step, and then look at the stored row, the job queue and the mocks.
 * Writes that go straight to the local tables play the part of other users.
 */
import { DOCUMENT, Injector, runInInjectionContext } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere, localTable, SENT } from '../../../../../testing/local-rows';
import { record } from '../../../../../testing/records';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { UtilityService } from '../../../../core/utility.service';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { ProductSegment } from '../../../../database/entities/products/product';
import { ASKED, DIRECT_ORDER } from '../../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../../services/approvals/approval-requests.service';
import { DirectOrderProductService } from '../../../../services/orders/direct-order-product.service';
import { UnsavedInputService } from '../../../../shared/pages/unsaved-input.service';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import type { SingleAction } from '../../../../shared/ui/single-action';
import { JobQueueStateService } from '../../../../sync/queue/job-queue-state.service';
import { JobQueueService } from '../../../../sync/queue/job-queue.service';
import { OrderChangesService } from '../order-changes.service';
import { OpenOrder } from './open-order';
import { OrderDetailPage } from './order-detail.page';
import { OrderSteps } from './order-steps';

/**
 * The label that `canChange` listens for, so queue checks and locking speak of the same job.
 */
const JOB = 'single_sync_direct_orders';
const confirm = { ask: vi.fn(), askFor: vi.fn(), askText: vi.fn() };
const pickers = { open: vi.fn() };
const utility = { endNotices: vi.fn(), handleError: vi.fn(), presentI18nToast: vi.fn() };
/**
 * Vitest moves `vi.mock` above the imports; `vi.hoisted` moves this along, so that the factory can
 * refer to it.
 */
const goBack = vi.hoisted(() => vi.fn());
vi.mock('../../../../shared/pages/way-back', () => ({ wayBack: () => goBack }));

let backend: Backend;
let device: Device;
let app: Injector;
let order: OpenOrder;
let steps: OrderSteps;

beforeEach(async () => {
  // Takes back the answers of earlier tests. A dialog without an answer then gives undefined,
  // which counts as a refusal.
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  // The document finds no focused field, so `settle` has nothing to blur here and just waits for
  // the writes.
  device = new Device(backend, [
    { provide: ConfirmService, useValue: confirm },
    { provide: PickerService, useValue: pickers },
    { provide: DOCUMENT, useValue: Object.assign(new EventTarget(), { querySelector: () => null }) },
    { provide: UtilityService, useValue: utility },
  ]);
  app = await device.logIn('telesales.sfa');
  await keepHere(app, 'products', [{ id: 3, pack_size: 6 }]);
  await keepHere(app, 'addresses', [{ id: 4, address: 'Main street 1' }]);
  // The price agrees with the line below, 6 × 10, so the total is 60 whether it comes from the
  // order or from its lines.
  await keepHere(app, 'direct_orders', [{ id: 1, uuid: 'order', approval_status_id: ApprovalStatus.OPEN, delivery_address_id: 4, price: 60 }]); // prettier-ignore
  const line = { direct_order_uuid: 'order', direct_order_id: 1, product_id: 3, quantity: 6, price: 10 };
  await keepHere(app, 'direct_order_products', [{ id: 1, uuid: 'line', ...line }]);
  // Both classes are created in an injection context, which `OpenOrder` needs for its injected
  // fields.
  runInInjectionContext(app, () => {
    order = new OpenOrder(() => 'order');
    steps = new OrderSteps(order);
  });
  // The live reads finish later than the constructor. Without this wait a test could start with no
  // order or no lines.
  await vi.waitFor(() => expect([order.order()?.id, order.lines().length]).toEqual([1, 1]));
});
afterEach(async () => {
  await device.end();
  vi.unstubAllGlobals();
});

const isQueued = () => app.get(JobQueueService).isOnQueue(JOB);
/**
 * Reads the row from the table and not from the signals of `order`, so it proves what was really
 * written.
 */
const stored = async () =>
  (await localTable(app, 'direct_orders').findOne({ uuid: 'order' })) as unknown as DirectOrder;

/** Others have added a line. */
async function arrive(uuid: string): Promise<void> {
  // The length of the name makes the number: "late" gives product 14 and "too late" 18, so the two
  // do not collide.
  const product_id = 10 + uuid.length;
  // The pack of 6 fits the quantity of 6, so the added line does not itself make the order unfit
  // for submission.
  await keepHere(app, 'products', [{ id: product_id, pack_size: 6 }]);
  await keepHere(app, 'direct_order_products', [{ uuid, direct_order_uuid: 'order', product_id, quantity: 6 }]);
}

it('sends nothing of an order that was only looked at', async () => {
  await order.release();
  // `release` stops at an order with nothing unsent, before it saves or sends.
  expect([await isQueued(), (await stored()).needsSync()]).toEqual([false, false]);
  await order.change({ lines: [{ uuid: 'line', quantity: 12 }] });
  await order.release();
  // 12 pieces at 10 make 120; the price of the order is stored along with its line.
  expect([await isQueued(), (await stored()).price]).toEqual([true, 120]);
});

it('stores in the next page what this one could not, as the system had taken its files', async () => {
  // This map outlives the first `OpenOrder`, as session storage outlives a page that is loaded
  // again.
  const items = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, text: string) => void items.set(key, text),
    removeItem: (key: string) => void items.delete(key),
  });
  // Only the first save fails; the one that the second `OpenOrder` makes is the real one.
  vi.spyOn(app.get(OrderChangesService), 'save').mockImplementationOnce(async () => {
    // The page is lost in the middle of the save, while the change still counts as unstored. After
    // the error it is no longer among those, and only what was set aside here remembers it.
    app.get(UnsavedInputService).leaveToNextPage();
    throw new Error('disk I/O error');
  });
  expect(await order.change({ lines: [{ uuid: 'line', quantity: 12 }] })).toBe(false);
  // The page goes.
  app.get(UnsavedInputService).leaveToNextPage();
  expect((await stored()).price).toBe(60);
  // A new `OpenOrder` for the same uuid finds the change under the same key, and stores it once
  // its order has been read.
  runInInjectionContext(app, () => new OpenOrder(() => 'order'));
  await vi.waitFor(async () => expect((await stored()).price).toBe(120));
});

it('shows a total without discounts only where there are some, and not while its lines are missing here', async () => {
  const totals = () => [order.total(), order.totalBeforeDiscounts()];
  // Without discounts both sums are 60, and an equal sum is not shown.
  expect(totals()).toEqual([60, null]);
  await order.change({ lines: [{ uuid: 'line', user_discount_percentage: 5 }] });
  // 5 % of 60 is 3, which leaves 57.
  expect(totals()).toEqual([57, 60]);
  await localTable(app, 'direct_order_products').remove(['line']);
  await order.reload();
  // Without lines the total falls back to the stored price of 57, and there is no higher sum to
  // show beside it.
  expect(totals()).toEqual([57, null]);
});

it('submits only an order that is ready, with its price', async () => {
  // 7 is no multiple of the pack size 6, so the order is not ready and its user is not even asked.
  await order.change({ lines: [{ uuid: 'line', quantity: 7 }] });
  await steps.submitting.start();
  expect([steps.isReady(), confirm.ask.mock.calls]).toEqual([false, []]);

  await order.change({ lines: [{ uuid: 'line', quantity: 18 }] });
  await steps.submitting.start();
  // 18 is three full packs, so the question comes; it is not confirmed, and nothing is requested.
  expect([confirm.ask.mock.calls.length, (await stored()).request_approval]).toEqual([1, 0]);
  confirm.ask.mockResolvedValue(true);
  await steps.submitting.start();
  // 18 × 10 = 180 is stored together with the request.
  expect(await stored()).toMatchObject({ request_approval: 1, price: 180 });
  expect([await isQueued(), goBack.mock.calls.length]).toEqual([true, 1]);
});

it('submits an order again that was refused, though nothing else of it has changed', async () => {
  // The row counts as sent and its request is already 1, so submitting again sets no new value. It
  // has to be queued all the same.
  await localTable(app, 'direct_orders').save([{ uuid: 'order', ...SENT, request_approval: 1, noRefreshUpdateAt: true }]); // prettier-ignore
  // Of what others have made of it since, he sees all when he submits it again.
  await arrive('late');
  // Makes the late line part of what the user sees, so it does not count as a change behind his
  // back.
  await order.reload();
  confirm.ask.mockResolvedValue(true);
  await steps.submitting.start();
  expect([await isQueued(), goBack.mock.calls.length]).toEqual([true, 1]);
  // The request holds as long as the order has the lines it was submitted with; the line that
  // arrives next ends it.
  expect(await app.get(ApprovalRequests).endUntrue(DIRECT_ORDER, 'order')).toBe(false);
  await arrive('too late');
  expect(await app.get(ApprovalRequests).endUntrue(DIRECT_ORDER, 'order')).toBe(true);
});

it('submits no order that was changed by others while its user was asked, and stays for him to look', async () => {
  // The line arrives between the question and the answer, when the user can no longer take it into
  // account.
  confirm.ask.mockImplementationOnce(async () => {
    await arrive('late');
    return true;
  });
  await steps.submitting.start();
  expect([(await stored()).request_approval, await isQueued(), goBack.mock.calls]).toEqual([0, false, []]);
  expect(utility.presentI18nToast.mock.lastCall![0].key).toContain('changedMeanwhile');
  confirm.ask.mockResolvedValue(true);
  // By now the late line is part of what is shown, so the second attempt goes through.
  await steps.submitting.start();
  expect([(await stored()).request_approval, goBack.mock.calls.length]).toEqual([1, 1]);
});

it('holds an order with benefits back until the others of its contract are approved', async () => {
  await keepHere(app, 'direct_orders', [{ id: 2, uuid: 'other', approval_status_id: ApprovalStatus.IN_APPROVAL }]);
  // Both orders belong to the same contract, and the other one is still in approval.
  const links = ['order', 'other'].map((order_uuid, id) => ({ id, order_uuid, contract_uuid: 'contract' }));
  await keepHere(app, 'sales_promo_contract_orders', links);
  await steps.submitting.start();
  // Without a benefit line the other order is no obstacle, so the user is asked.
  expect(confirm.ask).toHaveBeenCalledTimes(1);

  await order.change({ lines: [{ product_id: 3, quantity: 6, is_benefit: 1, total_discount_percentage: 99 }] });
  await steps.submitting.start();
  // Still one question: the benefit line stops the submission before the dialog, and a notice
  // gives the reason.
  expect(confirm.ask).toHaveBeenCalledTimes(1);
  expect(utility.presentI18nToast.mock.lastCall![0].key).toContain('benefitOrder');
  await localTable(app, 'direct_orders').save([{ uuid: 'other', approval_status_id: ApprovalStatus.APPROVED }]);
  await steps.submitting.start();
  expect(confirm.ask).toHaveBeenCalledTimes(2);
});

it('is locked only while its own submission travels', async () => {
  const queue = app.get(JobQueueStateService);
  const canChange = (jobRecord: string) => {
    // Sets the running job by hand, so no real transfer is needed.
    queue.setQueueState({ jobLabel: JOB, jobRecord });
    return order.canChange();
  };
  // A running job alone does not lock the order; it must also have asked for approval.
  expect(canChange('order')).toBe(true);
  await order.change({ order: { request_approval: 1 } });
  // With the request set, its own job locks it and that of another order does not.
  expect([canChange('order'), canChange('other')]).toEqual([false, true]);
  // The answer was lost: it may be in approval already.
  await order.change({ order: { request_approval: ASKED } });
  // ASKED locks whatever job is running, and the change is refused with false instead of an error.
  expect([canChange('other'), await order.change({ removed: ['line'] })]).toEqual([false, false]);
});

it('goes on with the price list of today once its own is over, and keeps its lines', async () => {
  const sfa = { type_id: ProductSegment.SFA_APP };
  await keepHere(app, 'pricelists', [{ id: 7, valid_to: '2999-01-01', ...sfa }, { id: 8, ...sfa }]); // prettier-ignore
  await order.change({ order: { pricelist_id: 7 } });
  const texts = { provide: TranslateService, useValue: {} };
  // The page also injects the translations. An empty object will do, as the title, which would use
  // them, is not read here.
  const injector = Injector.create({ providers: [texts], parent: app });
  const page = runInInjectionContext(injector, () => new OrderDetailPage());
  // No router sets the input here. Replacing it works because `OpenOrder` calls `this.uuid()` anew
  // when it needs the value.
  Object.assign(page, { uuid: () => 'order' });
  const { opened, adding } = page as unknown as { opened: OpenOrder; adding: SingleAction<[]> };
  await vi.waitFor(() => expect(opened.lines()).toHaveLength(1));
  const add = async () => {
    pickers.open.mockResolvedValueOnce([{ id: 3, listprice: 5, quantity: 6 }]);
    await adding.start();
    // The list handed to the picker, the one stored with the order, and the number of lines, which
    // grows by one with each call.
    return [pickers.open.mock.lastCall![1].pricelistId, (await stored()).pricelist_id, opened.lines().length];
  };
  expect(await add()).toEqual([7, 7, 2]);
  await localTable(app, 'pricelists').save([{ uuid: 'pricelists-7', valid_to: '2024-01-01' }]);
  // List 7 has ended, so the picker and the order both move on to 8, and the two earlier lines
  // stay.
  expect(await add()).toEqual([8, 8, 3]);
  // That of a colleague abroad is not here: what is sold in this country has other prices.
  await opened.change({ order: { pricelist_id: 9 } });
  // List 9 is not stored here and so is not among the closed ones; the order keeps it.
  expect(await add()).toEqual([9, 9, 4]);
});

it('reads the lines of an order again, and keeps what was changed here', async () => {
  const there = { direct_order_uuid: 'order', product_id: 3 };
  for (const uuid of ['line', 'new']) {
    // The backend has "line" with 24 where the device has 6, and "new", which the device does not
    // have.
    backend.data.insert('direct_order_products', record('direct_order_products', { uuid, quantity: 24, ...there }));
  }
  // This one has a number but is missing on the backend, so reading again has to remove it.
  await keepHere(app, 'direct_order_products', [{ id: 8, uuid: 'gone', ...there }]);
  // A line added here has no number yet, and its absence on the backend must not cost it its
  // place.
  await order.change({ lines: [{ product_id: 3, quantity: 30 }] });
  await app.get(DirectOrderProductService).readLinesAgain('order');
  await order.reload();
  // "line" and "new" bring 24 each, the own line keeps 30, and "gone" is no longer there.
  expect(order.lines().map(({ quantity }) => quantity).sort()).toEqual([24, 24, 30]); // prettier-ignore
});

it('asks for a cancellation, which leaves at once', async () => {
  const approved = { uuid: 'order', approval_status_id: ApprovalStatus.APPROVED, submitted_at: DateTimeHelper.utcSqlDateTimeString() }; // prettier-ignore
  await localTable(app, 'direct_orders').save([approved]);
  // An empty reason is still a confirmation, so it must not be taken for a dialog that was closed.
  confirm.askText.mockResolvedValue('');
  await steps.cancelling.start();
  expect(await stored()).toMatchObject({ request_cancellation: 1, cancellation_reason: '' });
  // Queued without a call of `release`: the step itself sends the cancellation.
  expect(await isQueued()).toBe(true);
});

it('neither deletes nor cancels an order of which somebody else was faster while its user was asked', async () => {
  // Changes the status while the dialog is open and then confirms, so the step has to check the
  // stored order again after the answer.
  const answer = (status: ApprovalStatus) => async () => {
    await localTable(app, 'direct_orders').save([{ uuid: 'order', approval_status_id: status }]);
    return 'Yes';
  };
  confirm.askFor.mockImplementation(answer(ApprovalStatus.IN_APPROVAL));
  await steps.deleting.start();
  confirm.askText.mockImplementation(answer(ApprovalStatus.IN_CANCELATION));
  await steps.cancelling.start();
  // The order is neither deleted nor marked for cancellation, although both dialogs were
  // confirmed.
  expect(await stored()).toMatchObject({ deleted_at: null, request_cancellation: 0 });
  // Compares just the last part of each key; one notice per attempt is expected.
  const told = utility.presentI18nToast.mock.calls.map(([{ key }]) => key.split('.').at(-1));
  expect(told).toEqual(['changeNotSaved', 'changeNotSaved']);
});
