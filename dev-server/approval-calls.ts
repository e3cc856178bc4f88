import { Hono } from 'hono';
import type { Backend } from './backend-parts';
import { decide, recallApproval, requestApproval, wrongState } from './approval-states';
import type { BackendData } from './data';
import { holds } from './held-permissions';
import type { SignedIn } from './signed-in';
import { body } from './body';
import type { Row } from './table';
import { refuseMarked } from './writes';

const TABLES: Record<string, string> = {
  'visit-plans': 'visit_plans',
  specifications: 'specifications',
  'direct-orders': 'direct_orders',
};

/** Asking for an approval, taking the question back, and the approver's answer. */
export function approvalCalls(backend: Pick<Backend, 'data' | 'refused'>): Hono<SignedIn> {
  const { data } = backend;
  const app = new Hono<SignedIn>();

  // The record travels with the request, but it was sent before: here it changes nothing.
  app.put('/:resource{visit-plans|specifications|direct-orders}/:uuid/request-approval', (c) => {
    const uuid = c.req.param('uuid');
    refuseMarked(backend, uuid);
    return c.json({ data: requestApproval(data, TABLES[c.req.param('resource')], uuid, c.get('user')) });
  });
  app.put('/:resource{visit-plans|specifications}/:uuid/recall-approval', async (c) => {
    const { comment } = await body(c.req);
    const { resource, uuid } = c.req.param();
    return c.json({ data: recallApproval(data, TABLES[resource], uuid, String(comment ?? '')) });
  });
  app.patch('/approvals/:uuid', async (c) => {
    const decision = await body(c.req);
    const step = data.row('approvals', c.req.param('uuid'));
    if (!step || step.deleted_at || !mayDecide(data, step, c.get('user'))) throw wrongState('approvals');
    return c.json({ data: decide(data, step, { ...decision, status_id: Number(decision['status_id']) }) });
  });
  return app;
}

/** Whom the step names, who is the owner's manager by now, and who decides about the plans of all stores. */
function mayDecide(data: BackendData, step: Row, user: Row): boolean {
  const [owner] = data.table('users').where('id', step['owner_id']);
  return (
    [step['approver_id'], owner?.['manager_id']].includes(user.id) || holds(user, 'visit_plan_approval_quorvane_app')
  );
}
