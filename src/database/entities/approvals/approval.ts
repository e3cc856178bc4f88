import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

/** State of a whole record: `approval_status_id` of specifications, direct orders and addresses. */
export enum ApprovalStatus {
  OPEN = 590001,
  IN_APPROVAL = 590002,
  APPROVED = 590003,
  REJECTED = 590004,
  IN_CANCELATION = 590005,
}

/** State of one step: `status_id`. */
export enum ApprovalStepStatus {
  NONE = 580001,
  OPEN = 580002,
  PENDING = 580003,
  APPROVED = 580004,
  REJECTED = 580005,
  RECALLED = 580006,
  REASSIGNED = 580007,
  IGNORED = 580008,
}

export enum ApprovalType {
  REQUEST = 570001,
  RECALL = 570002,
  APPROVAL = 570003,
}

export const approvals = syncableTable(
  'approvals',
  {
    type_id: integer().notNull(),
    status_id: integer().notNull(),
    order: integer().notNull(),
    approver_id: integer().notNull(),
    approvable_type: text().notNull(),
    approvable_id: integer(),
    comment: text().notNull(),
    approval_config_key: text(),
    reassign_user_uuid: text(),
  },
  ['approvable_id'],
);

/** One step of the approval of a visit plan, direct order or specification. The step with `order` 0 submits it. */
export class Approval extends entity(approvals) {
  static readonly merging: MergeRules = {
    together: [{ choice: ['status_id'], columns: ['comment', 'reassign_user_uuid'] }],
  };
}
