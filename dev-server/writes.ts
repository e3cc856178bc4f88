import { AddressType } from '../src/database/entities/accounts/address';
import { ApprovalStatus } from '../src/database/entities/approvals/approval';
import type { Backend } from './backend-parts';
import { Refusal } from './refusal';
import type { Row, RowValues } from './table';

type Writable = Pick<Backend, 'data' | 'refused'>;

const APPROVAL = ['approval_status_id', 'request_approval', 'recall_approval'];

/** What a device sends in these is passed over: only the back end sets them. */
export const KEPT_HERE: Record<string, readonly string[]> = {
  addresses: ['approval_status_id'],
  visit_plans: APPROVAL,
  specifications: APPROVAL,
  direct_orders: [
    ...APPROVAL,
    'request_cancellation',
    'submitted_at',
    'sent_cancellation_at',
    'sent_to_external_at',
    'send_status_id',
    'external_id',
    'sap_credit_status',
    'sap_sales_order_status',
    'sap_delivery_status',
  ],
  calendar_events: ['original_start', 'original_end'],
};

/** Creates or changes a row as a device sends it; its user owns what comes without an owner. */
export const write = (backend: Writable, table: string, uuid: string | undefined, sent: RowValues, user: Row): Row =>
  prepareWrite(backend, table, uuid, sent, user)();

/** Refuses at once what cannot be written, and writes when the answer is called. */
export function prepareWrite(
  backend: Writable,
  table: string,
  uuid: string | undefined,
  sent: RowValues,
  user: Row,
): () => Row {
  const { data } = backend;
  refuseMarked(backend, uuid);
  const row = uuid ? data.row(table, uuid) : undefined;
  const values = { ...sent };
  for (const name of KEPT_HERE[table] ?? []) delete values[name];
  if (!values['owner_id']) delete values['owner_id'];
  if (!row) {
    const first = { ...firstValues(table, values), owner_id: user.id, ...values };
    return data.insertion(table, uuid ? { ...first, uuid } : first);
  }
  const isOpenAgain = isRejectedPlan(table, row) && row['owner_id'] === user.id;
  return data.alteration(table, row.uuid, {
    ...values,
    ...(isOpenAgain && { approval_status_id: ApprovalStatus.OPEN }),
  });
}

/** Rows that a test marked are turned down. */
export function refuseMarked({ refused }: Pick<Backend, 'refused'>, uuid: string | undefined): void {
  if (uuid && refused.has(uuid)) throw new Refusal(422, 'The record breaks a rule of the back end.');
}

function firstValues(table: string, values: RowValues): RowValues {
  if (table === 'visit_plans' || table === 'specifications') return { approval_status_id: ApprovalStatus.OPEN };
  // A position taken at the customer has to be approved first.
  if (table === 'addresses' && Number(values['type_id']) === AddressType.sfaAppVisit)
    return { approval_status_id: ApprovalStatus.IN_APPROVAL };
  if (table === 'calendar_events') return { original_start: values['start'], original_end: values['end'] };
  return {};
}

/** Whoever changes his rejected plan begins anew. */
const isRejectedPlan = (table: string, row: Row) =>
  table === 'visit_plans' && row['approval_status_id'] === ApprovalStatus.REJECTED;
