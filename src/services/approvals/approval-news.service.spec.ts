import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { callerOf } from '../../../dev-server/caller';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { UtilityService } from '../../core/utility.service';
import { DirectOrderService } from '../orders/direct-order.service';
import { SpecificationService } from '../specifications/specification.service';
import { DIRECT_ORDER, SPECIFICATION } from './approvables';
import { ApprovalCalls } from './approval-calls.service';
import { ApprovalNews } from './approval-news.service';
import { ApprovalService } from './approval.service';

const [OPEN, IN_APPROVAL, PENDING, APPROVAL] = [590001, 590002, 580003, 570003];

let now: number;
let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  now = Date.now();
  backend = createBackend({ empty: true, now: () => now });
  device = new Device(backend);
});
afterEach(() => device.end());

const order = { what: 'order', kind: DIRECT_ORDER, user: 'rep.sfa', own: { account_id: 1 }, service: DirectOrderService } as const; // prettier-ignore
const specification = {
  what: 'specification',
  kind: SPECIFICATION,
  user: 'specifier.quorvane',
  own: { owner_id: 1018, is_open: 1, version: 2 },
  service: SpecificationService,
} as const;

it.each([
  { ...order, known: IN_APPROVAL },
  { ...specification, known: IN_APPROVAL },
  // Another device has submitted it since the last synchronisation.
  { ...specification, known: OPEN },
])('tells once why the $what was rejected that a synchronisation brings, known as $known', async (given) => {
  const { what, kind, user, own, known } = given;
  const app = await device.logIn(user);
  const service = app.get<DirectOrderService | SpecificationService>(given.service);
  await keepHere(app, 'accounts', [{ id: 1 }]);
  const values = record(kind.table, { ...own, uuid: 'mine', approval_status_id: known });
  const { id } = backend.data.insert(kind.table, values);
  const step = { approvable_type: kind.type, approvable_id: id, type_id: APPROVAL, status_id: PENDING };
  backend.data.insert('approvals', record('approvals', step));
  await service.synchronizeOneWayP();
  await app.get(ApprovalNews).follow();
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');

  now += 60_000;
  backend.data.change(kind.table, 'mine', { approval_status_id: IN_APPROVAL });
  await callerOf(backend, 'manager.quorvane')(`POST /control/${what}s/${id}/reject`, { comment: 'Too much' });
  await service.synchronizeOneWayP();
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  await app.get(ApprovalCalls).tellRejection(kind, 'mine');
  expect(told.mock.calls).toEqual([[expect.objectContaining({ stays: true })]]);
  expect(told.mock.calls[0][0].parameters).toMatchObject({ id, approvalRejection: 'Too much' });
  expect(await app.get(ApprovalService).latestDecision(kind, id)).toMatchObject({ comment: 'Too much' });

  // Another device submits it again, and this one hears of the next rejection only.
  now += 60_000;
  backend.data.change(kind.table, 'mine', { approval_status_id: IN_APPROVAL });
  backend.data.insert('approvals', record('approvals', step));
  await callerOf(backend, 'manager.quorvane')(`POST /control/${what}s/${id}/reject`, { comment: 'Still too much' });
  await service.synchronizeOneWayP();
  await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(2));
  expect(told.mock.calls[1][0].parameters).toMatchObject({ id, approvalRejection: 'Still too much' });
});

it('tells nothing of a rejection that is older than the data of this device, only of the next one', async () => {
  const app = await device.logIn('rep.sfa');
  const { kind, own } = order;
  const reject = async (comment: string) => {
    now += 60_000;
    backend.data.change(kind.table, 'mine', { approval_status_id: IN_APPROVAL });
    backend.data.insert('approvals', record('approvals', step));
    await callerOf(backend, 'manager.quorvane')(`POST /control/orders/${id}/reject`, { comment });
  };
  await keepHere(app, 'accounts', [{ id: 1 }]);
  const { id } = backend.data.insert(kind.table, record(kind.table, { ...own, uuid: 'mine' }));
  const step = { approvable_type: kind.type, approvable_id: id, type_id: APPROVAL, status_id: PENDING };
  await reject('Long ago');
  await app.get(DirectOrderService).synchronizeOneWayP();
  await app.get(ApprovalNews).follow();
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');

  // Something else of the order is changed, and its steps arrive only now.
  now += 60_000;
  backend.data.change(kind.table, 'mine', { logistics_notes: 'By the back door' });
  await app.get(DirectOrderService).synchronizeOneWayP();
  const reason = () => app.get(ApprovalService).latestDecision(kind, id);
  await vi.waitFor(async () => expect(await reason()).toMatchObject({ comment: 'Long ago' }));
  await reject('Too much');
  await app.get(DirectOrderService).synchronizeOneWayP();
  await vi.waitFor(async () => expect(await reason()).toMatchObject({ comment: 'Too much' }));
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  expect(told.mock.calls).toMatchObject([[{ parameters: { approvalRejection: 'Too much' } }]]);
});
