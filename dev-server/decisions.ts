import { Hono } from 'hono';
import { ApprovalStatus, ApprovalStepStatus } from '../src/database/entities/approvals/approval';
import { DirectOrderStatus } from '../src/database/entities/orders/direct-order';
import { decide, pendingStep, wrongState } from './approval-states';
import type { BackendData } from './data';

const TABLES: Record<string, string> = { orders: 'direct_orders', specifications: 'specifications' };

/**
 * No screen decides about orders and specifications, so a command does: it approves or rejects what a record waits for,
 * its approval or, of an order, its cancellation. The record is named by its number or uuid.
 */
export function decisions(data: BackendData): Hono {
  return new Hono().post('/:kind{orders|specifications}/:record/:decision{approve|reject}', async (c) => {
    const { kind, record: name, decision } = c.req.param();
    const table = TABLES[kind];
    const record = data.table(table).where('id', Number(name))[0] ?? data.existing(table, name);
    const isApproved = decision === 'approve';
    const { comment } = ((await c.req.json().catch(() => null)) ?? {}) as { comment?: string };

    if (record['approval_status_id'] === ApprovalStatus.IN_CANCELATION) {
      return c.json(endCancellation(data, record.uuid, isApproved));
    }
    const step = pendingStep(data, table, record);
    if (!step) throw wrongState(table);
    decide(data, step, { status_id: isApproved ? ApprovalStepStatus.APPROVED : ApprovalStepStatus.REJECTED, comment });
    return c.json(data.row(table, record.uuid)!);
  });
}

/** A rejected cancellation leaves an order that goes on; its approval status tells that somebody said no. */
const endCancellation = (data: BackendData, uuid: string, isApproved: boolean) =>
  data.change('direct_orders', uuid, {
    sent_cancellation_at: data.now(),
    approval_status_id: isApproved ? ApprovalStatus.APPROVED : ApprovalStatus.REJECTED,
    ...(isApproved && { status_id: DirectOrderStatus.CANCELLED }),
  });
