import { Hono } from 'hono';
import { ApprovalStatus, ApprovalStepStatus } from '../src/database/entities/approvals/approval';
import { DirectOrderStatus } from '../src/database/entities/orders/direct-order';
import { decide, pendingStep, wrongState } from './approval-states';
import type { BackendData } from './data';

/**
 * No screen decides about orders, so a command does: it approves or rejects what an order waits for, its approval or
 * its cancellation. The order is named by its number or uuid.
 */
export function orderDecisions(data: BackendData): Hono {
  return new Hono().post('/orders/:order/:decision{approve|reject}', async (c) => {
    const name = c.req.param('order');
    const order = data.table('direct_orders').where('id', Number(name))[0] ?? data.existing('direct_orders', name);
    const isApproved = c.req.param('decision') === 'approve';
    const { comment } = ((await c.req.json().catch(() => null)) ?? {}) as { comment?: string };

    if (order['approval_status_id'] === ApprovalStatus.IN_CANCELATION) {
      return c.json(endCancellation(data, order.uuid, isApproved));
    }
    const step = pendingStep(data, 'direct_orders', order);
    if (!step) throw wrongState('direct_orders');
    decide(data, step, { status_id: isApproved ? ApprovalStepStatus.APPROVED : ApprovalStepStatus.REJECTED, comment });
    return c.json(data.row('direct_orders', order.uuid)!);
  });
}

/** A rejected cancellation leaves an order that goes on; its approval status tells that somebody said no. */
const endCancellation = (data: BackendData, uuid: string, isApproved: boolean) =>
  data.change('direct_orders', uuid, {
    sent_cancellation_at: data.now(),
    approval_status_id: isApproved ? ApprovalStatus.APPROVED : ApprovalStatus.REJECTED,
    ...(isApproved && { status_id: DirectOrderStatus.CANCELLED }),
  });
