import { ApprovalStatus } from '../../database/entities/approvals/approval';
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

const { OPEN, IN_APPROVAL, APPROVED } = ApprovalStatus;

/** The statuses that a call can lead to. A record that needs nobody's approval is approved by asking for it. */
export const REACHED = {
  request_approval: [IN_APPROVAL, APPROVED],
  recall_approval: [OPEN],
};
export type ApprovalCall = keyof typeof REACHED;
