import { AppName } from '../../core/app-state.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { User } from '../../database/entities/users/user';
import { Permission } from '../../session/permission';
import { unsent } from '../../sync/row-markers';
import type { RowSource } from '../../sync/row-source';
import { modelType } from '../system/model-type';

/** With these values a screen asks for the approval of a record, or takes the request back. The record's job does it. */
export const REQUEST_APPROVAL = { request_approval: 1, recall_approval: 0 };
export const RECALL_APPROVAL = { request_approval: 0, recall_approval: 1 };

/**
 * In `request_approval` while the back end is asked. Found later, it says that the answer was lost, and nobody knows
 * whether the question arrived. Until then the record cannot be changed: what is changed might come too late.
 */
export const ASKED = 2;

/** Whether record `t` owes the back end a call about its approval: fixed SQL. */
export const OWES_APPROVAL_CALL = '(t.request_approval > 0 OR t.recall_approval > 0)';

/** A kind of record that goes through approval. */
export interface Approvable {
  table: 'visit_plans' | 'specifications' | 'direct_orders';
  path: string;
  /** In logs. */
  name: string;
  /** How approval steps name the record. */
  type: string;
}

export const VISIT_PLAN: Approvable = {
  table: 'visit_plans',
  path: 'visit-plans',
  name: 'Visit Plan',
  type: modelType('VisitPlan'),
};
export const SPECIFICATION: Approvable = {
  table: 'specifications',
  path: 'specifications',
  name: 'Specification',
  type: modelType('Specification'),
};
export const DIRECT_ORDER: Approvable = {
  table: 'direct_orders',
  path: 'direct-orders',
  name: 'Direct Order',
  type: modelType('DirectOrder'),
};

const { OPEN, IN_APPROVAL, APPROVED, REJECTED, IN_CANCELATION } = ApprovalStatus;
const SUBMITTED = [IN_APPROVAL, APPROVED, IN_CANCELATION];

/** The statuses that a call can lead to. A record that needs nobody's approval is approved by asking for it. */
export const REACHED = {
  request_approval: [IN_APPROVAL, APPROVED],
  recall_approval: [OPEN],
};
export type ApprovalCall = keyof typeof REACHED;

/**
 * The statuses in which a record is closed to its user. What he changes in an old copy then comes too late. An empty list
 * says that he goes on working on it, whatever was decided.
 */
export function closingStatuses(kind: Approvable, user: User, edition: AppName | undefined): ApprovalStatus[] {
  const isSfa = edition === AppName.SFA;
  if (kind === DIRECT_ORDER) return isSfa ? SUBMITTED : [];
  // A rejected plan for stores is made anew; one for a month is adjusted.
  if (kind === VISIT_PLAN) return isSfa ? SUBMITTED : [...SUBMITTED, REJECTED];
  return user.hasPermissions([Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP]) ? SUBMITTED : [];
}

/**
 * The condition that record `t` is open to its user, or is to be submitted. What he changes in one of which he knows that
 * it was submitted is what may still be changed then, such as a warranty. Fixed SQL.
 */
export const isOpenHere = (t: string): string =>
  `(ifnull(${t}.request_approval, 0) = 1 OR (ifnull(${t}.request_approval, 0) <> ${ASKED} ` +
  `AND ifnull(${t}.approval_status_id, 0) NOT IN (${SUBMITTED.join()})))`;

/** The status that the user knew of when he began to change record `t`: fixed SQL. */
export const statusKnown = ({ table }: Approvable, t: string): string =>
  "ifnull((SELECT note.base->>'approval_status_id' FROM row_notes AS note " +
  `WHERE note.table_name = '${table}' AND note.uuid = ${t}.uuid), ${t}.approval_status_id)`;

/**
 * For the reads of such records: one that was changed here and was closed there meanwhile stays as it is until what came
 * too late was given up, with all that belongs to it. `hasChangedParts` is the condition that something of that is unsent.
 */
export function waitsForLateChanges(
  kind: Approvable,
  closing: ApprovalStatus[],
  hasChangedParts: (t: string) => string,
): RowSource['waits'] {
  if (!closing.length) return undefined;
  return (here, there) =>
    `(${there}.approval_status_id IN (${closing.join()}) AND ${isOpenHere(here)} ` +
    `AND ${there}.approval_status_id IS NOT ${statusKnown(kind, here)} ` +
    `AND (${unsent(here)} OR ${here}.request_approval = 1 OR ${hasChangedParts(here)}))`;
}
