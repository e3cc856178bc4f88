import { ApprovalStatus, ApprovalStepStatus, ApprovalType } from '../src/database/entities/approvals/approval';
import { orderTotal, type PricedLine } from '../src/services/orders/order-amounts';
import { modelType } from '../src/services/system/model-type';
import type { BackendData } from './data';
import { holds } from './held-permissions';
import { Refusal } from './refusal';
import type { Row } from './table';

/** Tables whose records go through approval, with the names of their models. */
const MODELS: Record<string, string> = {
  visit_plans: 'VisitPlan',
  specifications: 'Specification',
  direct_orders: 'DirectOrder',
};

export interface Decision {
  status_id: unknown;
  comment?: unknown;
  /** Who decides instead, when the step is handed on. */
  reassign_user_uuid?: unknown;
}

/** The owner's manager has to decide, unless what this user submits needs no approval. */
export function requestApproval(data: BackendData, table: string, uuid: string, user: Row): Row {
  const record = data.existing(table, uuid);
  const status = record['approval_status_id'] as ApprovalStatus;
  if (![ApprovalStatus.OPEN, ApprovalStatus.REJECTED].includes(status)) throw wrongState(table);
  if (table === 'direct_orders') checkPrice(data, record);
  const isDecided = needsNoApproval(table, user);
  const owner = data.table('users').where('id', record['owner_id'])[0] ?? user;
  addStep(data, table, record, {
    type_id: ApprovalType.REQUEST,
    status_id: ApprovalStepStatus.NONE,
    order: 0,
    approver_id: user.id,
  });
  if (!isDecided) addPendingStep(data, table, record, 1, (owner['manager_id'] as number | null) ?? owner.id);
  return data.change(table, uuid, {
    approval_status_id: isDecided ? ApprovalStatus.APPROVED : ApprovalStatus.IN_APPROVAL,
    ...(table === 'direct_orders' && { submitted_at: data.now() }),
  });
}

/** Refuses an order whose price is not the sum of its lines: its customer would pay it. */
function checkPrice(data: BackendData, order: Row): void {
  const lines = data.table('direct_order_products').where('direct_order_uuid', order.uuid);
  const total = orderTotal(lines as unknown as PricedLine[]);
  if (order['price'] !== total) {
    throw new Refusal(500, `The price of order ${order.uuid} is ${order['price']}, but its lines cost ${total}.`);
  }
}

/** What is no longer in approval stays as it is. */
export function recallApproval(data: BackendData, table: string, uuid: string, comment: string): Row {
  const record = data.existing(table, uuid);
  if (record['approval_status_id'] !== ApprovalStatus.IN_APPROVAL) return record;
  const step = pendingStep(data, table, record);
  if (step) data.change('approvals', step.uuid, { status_id: ApprovalStepStatus.RECALLED, comment });
  return data.change(table, uuid, { approval_status_id: ApprovalStatus.OPEN });
}

/** Ends a pending step and brings its record into the state that follows. */
export function decide(data: BackendData, step: Row, decision: Decision): Row {
  const table = Object.keys(MODELS).find((name) => modelType(MODELS[name]) === step['approvable_type']);
  const record = table && data.table(table).where('id', step['approvable_id'])[0];
  if (!record || step['status_id'] !== ApprovalStepStatus.PENDING) throw wrongState('approvals');
  const { status_id, comment = step['comment'], reassign_user_uuid = null } = decision;

  if (status_id === ApprovalStepStatus.REASSIGNED) {
    const next = data.row('users', String(reassign_user_uuid));
    if (!next) throw new Refusal(422, 'Nobody is named who decides instead.');
    addPendingStep(data, table, record, Number(step['order']) + 1, next.id);
    // The record counts as changed, so that it reaches whoever decides now.
    data.change(table, record.uuid, {});
  } else {
    const status = { [ApprovalStepStatus.APPROVED]: 'APPROVED', [ApprovalStepStatus.REJECTED]: 'REJECTED' } as const;
    if (!Object.hasOwn(status, status_id as number)) throw wrongState('approvals');
    const name = status[status_id as keyof typeof status];
    data.change(table, record.uuid, { approval_status_id: ApprovalStatus[name] });
  }
  return data.change('approvals', step.uuid, { status_id, comment, reassign_user_uuid });
}

export function pendingStep(data: BackendData, table: string, record: Row): Row | undefined {
  const steps = data.table('approvals').where('approvable_id', record.id);
  return steps.find(
    (step) => step['approvable_type'] === modelType(MODELS[table]) && step['status_id'] === ApprovalStepStatus.PENDING,
  );
}

export const wrongState = (table: string) => new Refusal(422, `The state of this row of ${table} does not allow it.`);

function addPendingStep(data: BackendData, table: string, record: Row, order: number, approver_id: number): void {
  addStep(data, table, record, {
    type_id: ApprovalType.APPROVAL,
    status_id: ApprovalStepStatus.PENDING,
    order,
    approver_id,
  });
}

function addStep(data: BackendData, table: string, record: Row, step: object): void {
  const approvable = { approvable_type: modelType(MODELS[table]), approvable_id: record.id };
  data.insert('approvals', { ...approvable, owner_id: record['owner_id'], comment: '', ...step });
}

function needsNoApproval(table: string, user: Row): boolean {
  if (table === 'visit_plans') {
    return holds(user, 'login_pellix_sfa_app') && !holds(user, 'visit_plan_approval_on_submit_pellix_sfa_app');
  }
  // Orders that leave by e-mail or straight to SAP do so as soon as they are submitted.
  return (
    table === 'direct_orders' &&
    holds(user, 'order_integration_email_direct_orders', 'order_integration_sap_direct_orders')
  );
}
