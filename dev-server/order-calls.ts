/*
 * Lets a device ask for the cancellation of a direct order, or send it on to order handling. Both
 * calls look up the order, let refuseMarked stop them, and only then change the row and answer
 * with it.
 */
import { Hono } from 'hono';
import { ApprovalStatus } from '../src/database/entities/approvals/approval';
import { DirectOrderSendStatus } from '../src/database/entities/orders/direct-order';
import { wrongState } from './approval-states';
import type { Backend } from './backend-parts';
import type { SignedIn } from './signed-in';
import { body } from './body';
import { refuseMarked } from './writes';

/** What a device asks for a direct order beside its approval. */
export function orderCalls(backend: Pick<Backend, 'data' | 'refused'>): Hono<SignedIn> {
  const { data } = backend;
  const app = new Hono<SignedIn>();

  app.put('/direct-orders/:uuid/request-cancellation', async (c) => {
    const { cancellation_reason } = await body(c.req);
    const order = data.existing('direct_orders', c.req.param('uuid'));
    refuseMarked(backend, order.uuid);
    // Only an approved order can be cancelled. A second request finds it in cancellation already
    // and is refused.
    if (order['approval_status_id'] !== ApprovalStatus.APPROVED) throw wrongState('direct_orders');
    const asked = { cancellation_reason, approval_status_id: ApprovalStatus.IN_CANCELATION };
    return c.json({ data: data.change('direct_orders', order.uuid, asked) });
  });

  // The same order may be sent again, when the answer was lost.
  app.post('/direct-orders/send-to-order-handling', async (c) => {
    const order = data.existing('direct_orders', String((await body(c.req))['uuid']));
    refuseMarked(backend, order.uuid);
    // Sending again sets the same status with a newer time, so a repeat succeeds like the first
    // call.
    const sent = { send_status_id: DirectOrderSendStatus.SENT, sent_to_external_at: data.now() };
    return c.json({ data: data.change('direct_orders', order.uuid, sent) });
  });
  return app;
}
