import { beforeEach, describe, expect, it } from 'vitest';
import { createBackend, type Backend } from './backend';
import { callerOf, type Call } from './caller';
import type { ReadyUser } from './ready-users';
import type { Row } from './table';

const [OPEN, IN_APPROVAL, APPROVED, REJECTED, IN_CANCELATION] = [590001, 590002, 590003, 590004, 590005];
const [PENDING, STEP_APPROVED, STEP_REJECTED, RECALLED, REASSIGNED] = [580003, 580004, 580005, 580006, 580007];
const NEEDED = {
  visit_plans: {},
  specifications: { project_id: 1 },
  direct_orders: { account_id: 1, pricelist_id: 1, order_date: '2024-05-01', status_id: 6930001 },
};
type Approvable = keyof typeof NEEDED;

describe('approvals', () => {
  let backend: Backend;
  const as = (username: ReadyUser): Call => callerOf(backend, username);
  const idOf = (username: ReadyUser) => backend.data.table('users').where('username', username)[0].id;
  const create = (table: Approvable, username: ReadyUser, status = OPEN) =>
    backend.data.insert(table, { ...NEEDED[table], uuid: 'r', owner_id: idOf(username), approval_status_id: status });
  const state = (table: Approvable) => backend.data.row(table, 'r')!['approval_status_id'];
  const steps = () => backend.data.rows('approvals').map((row) => [row['status_id'], row['approver_id']]);
  const pending = (): Row => backend.data.table('approvals').where('status_id', PENDING)[0];

  beforeEach(() => (backend = createBackend({ empty: true })));

  it.each<[Approvable, ReadyUser, number, string, number, number]>([
    ['visit_plans', 'rep.sfa', OPEN, 'request-approval', 200, IN_APPROVAL],
    ['visit_plans', 'rep.sfa', REJECTED, 'request-approval', 200, IN_APPROVAL],
    ['visit_plans', 'rep.sfa', IN_APPROVAL, 'request-approval', 422, IN_APPROVAL],
    ['visit_plans', 'rep.sfa', APPROVED, 'request-approval', 422, APPROVED],
    ['visit_plans', 'telesales.sfa', OPEN, 'request-approval', 200, APPROVED],
    ['visit_plans', 'stores.quorvane', OPEN, 'request-approval', 200, IN_APPROVAL],
    ['specifications', 'specifier.quorvane', OPEN, 'request-approval', 200, IN_APPROVAL],
    ['direct_orders', 'rep.sfa', OPEN, 'request-approval', 200, IN_APPROVAL],
    ['direct_orders', 'planner.sfa', OPEN, 'request-approval', 200, APPROVED],
    ['direct_orders', 'telesales.sfa', OPEN, 'request-approval', 200, APPROVED],
    ['visit_plans', 'rep.sfa', APPROVED, 'recall-approval', 200, APPROVED],
    ['visit_plans', 'rep.sfa', OPEN, 'recall-approval', 200, OPEN],
    ['direct_orders', 'rep.sfa', APPROVED, 'request-cancellation', 200, IN_CANCELATION],
    ['direct_orders', 'rep.sfa', IN_APPROVAL, 'request-cancellation', 422, IN_APPROVAL],
  ])('%s of %s in %i: %s answers %i and leaves %i', async (table, username, from, call, status, to) => {
    create(table, username, from);
    const answer = await as(username)(`PUT ${table.replace('_', '-')}/r/${call}`, {});
    expect([answer.status, state(table)]).toEqual([status, to]);
    if (status === 200) expect(answer.body.data).toMatchObject({ uuid: 'r', approval_status_id: to });
  });

  it.each<[string, ReadyUser, object, number, number]>([
    ['approves', 'manager.sfa', { status_id: STEP_APPROVED }, 200, APPROVED],
    ['rejects', 'manager.sfa', { status_id: STEP_REJECTED, comment: 'No' }, 200, REJECTED],
    ['is not the approver', 'director.sfa', { status_id: STEP_APPROVED }, 422, IN_APPROVAL],
    ['decides nothing', 'manager.sfa', { status_id: PENDING }, 422, IN_APPROVAL],
    ['hands on to nobody', 'manager.sfa', { status_id: REASSIGNED }, 422, IN_APPROVAL],
  ])('a pending step, when its user %s', async (_, username, decision, status, to) => {
    create('visit_plans', 'rep.sfa');
    await as('rep.sfa')('PUT visit-plans/r/request-approval', {});
    const step = pending();
    expect((await as(username)(`PATCH approvals/${step.uuid}`, { ...step, ...decision })).status).toBe(status);
    expect(state('visit_plans')).toBe(to);
    const before = backend.data.rows('approvals');
    if (status === 200) expect((await as(username)(`PATCH approvals/${step.uuid}`, decision)).status).toBe(422);
    expect(backend.data.rows('approvals')).toEqual(before);
  });

  it('is up to the new manager as well when its owner has changed teams', async () => {
    create('visit_plans', 'rep.sfa');
    await as('rep.sfa')('PUT visit-plans/r/request-approval', {});
    const { uuid } = backend.data.table('users').where('username', 'rep.sfa')[0];
    backend.data.change('users', uuid, { manager_id: idOf('director.sfa') });
    await as('director.sfa')(`PATCH approvals/${pending().uuid}`, { status_id: STEP_APPROVED });
    expect(state('visit_plans')).toBe(APPROVED);
  });

  it('goes to the manager, is recalled, and comes to another one when he hands it on', async () => {
    const [rep, manager, deputy] = [as('stores.quorvane'), as('stores-manager.quorvane'), as('stores-deputy.quorvane')];
    const [repId, managerId, deputyId] = [idOf('stores.quorvane'), idOf('stores-manager.quorvane'), idOf('stores-deputy.quorvane')]; // prettier-ignore
    create('visit_plans', 'stores.quorvane');
    await rep('PUT visit-plans/r/request-approval', {});
    await rep('PUT visit-plans/r/recall-approval', { comment: 'Wait' });
    expect([state('visit_plans'), steps()]).toEqual([OPEN, [[580001, repId], [RECALLED, managerId]]]); // prettier-ignore

    await rep('PUT visit-plans/r/request-approval', {});
    const { uuid: reassign_user_uuid } = backend.data.table('users').where('id', deputyId)[0];
    expect((await deputy('GET visit-plans')).body.data).toEqual([]);
    await manager(`PATCH approvals/${pending().uuid}`, { status_id: REASSIGNED, reassign_user_uuid });
    expect(steps().slice(-2)).toEqual([[REASSIGNED, managerId], [PENDING, deputyId]]); // prettier-ignore
    expect((await deputy('GET visit-plans')).body.data).toHaveLength(1);
    await deputy(`PATCH approvals/${pending().uuid}`, { status_id: STEP_APPROVED });
    expect(state('visit_plans')).toBe(APPROVED);
  });

  it('passes over a status that a device sends, but opens a rejected plan that its owner changes', async () => {
    const sent = { name: 'May', approval_status_id: APPROVED, request_approval: 1 };
    const { data: created } = (await as('rep.sfa')('PATCH visit-plans/r', sent)).body;
    expect(created).toMatchObject({ approval_status_id: OPEN, request_approval: 0, owner_id: idOf('rep.sfa') });
    backend.data.change('visit_plans', 'r', { approval_status_id: REJECTED });
    await as('manager.sfa')('PATCH visit-plans/r', sent);
    expect(state('visit_plans')).toBe(REJECTED);
    await as('rep.sfa')('PATCH visit-plans/r', sent);
    expect(state('visit_plans')).toBe(OPEN);
  });

  it.each([
    ['approve', [APPROVED, 6930001], [APPROVED, 6930004]],
    ['reject', [REJECTED, 6930001], [REJECTED, 6930001]],
  ])(
    'orders: the command "%s" decides about their approval, then about their cancellation',
    async (word, first, then) => {
      const call = as('rep.sfa');
      const { id } = create('direct_orders', 'rep.sfa');
      const order = () => backend.data.row('direct_orders', 'r')!;
      const states = () => [order()['approval_status_id'], order()['status_id']];
      expect((await call(`POST /control/orders/${id}/${word}`)).status).toBe(422);
      await call('PUT direct-orders/r/request-approval', {});
      expect(order()['submitted_at']).toBeTruthy();
      await call(`POST /control/orders/${id}/${word}`, { comment: 'Because' });
      expect(states()).toEqual(first);
      expect(backend.data.rows('approvals').at(-1)).toMatchObject({ comment: 'Because' });

      backend.data.change('direct_orders', 'r', { approval_status_id: APPROVED });
      await call('PUT direct-orders/r/request-cancellation', { cancellation_reason: 'Twice' });
      await call(`POST /control/orders/r/${word}`);
      expect(states()).toEqual(then);
      expect(order()).toMatchObject({ cancellation_reason: 'Twice', sent_cancellation_at: expect.any(String) });
    },
  );

  it('takes an order for order handling, also when it is sent again', async () => {
    create('direct_orders', 'rep.quorvane');
    const send = async (uuid: string) =>
      (await as('rep.quorvane')('POST direct-orders/send-to-order-handling', { uuid })).status;
    expect([await send('r'), await send('r'), await send('unknown')]).toEqual([200, 200, 404]);
    expect(backend.data.row('direct_orders', 'r')).toMatchObject({ send_status_id: 9980003 });
  });
});
