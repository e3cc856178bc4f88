import { Hono } from 'hono';
import type { Backend } from './backend-parts';
import { decide, recallApproval, requestApproval, wrongState } from './approval-states';
import type { SignedIn } from './signed-in';
import { body } from './body';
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
    if (!step || step.deleted_at || step['approver_id'] !== c.get('user').id) throw wrongState('approvals');
    return c.json({ data: decide(data, step, { ...decision, status_id: Number(decision['status_id']) }) });
  });
  return app;
}
