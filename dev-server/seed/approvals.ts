import { ApprovalStatus, ApprovalStepStatus, ApprovalType } from '../../src/database/entities/approvals/approval';
import { modelType } from '../../src/services/system/model-type';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';

/** A representative, and who approves what he submits. */
export interface Submitter {
  owner: number;
  manager: number;
}

const STEPS: Partial<Record<ApprovalStatus, ApprovalStepStatus>> = {
  [ApprovalStatus.IN_APPROVAL]: ApprovalStepStatus.PENDING,
  [ApprovalStatus.APPROVED]: ApprovalStepStatus.APPROVED,
  [ApprovalStatus.REJECTED]: ApprovalStepStatus.REJECTED,
};

/** The request and the manager's answer that brought a record into its state; none for a record that was never sent. */
export function approvalSteps(rows: NewRows, model: string, record: NewRow, manager: number, rejection: string): void {
  const status = STEPS[record['approval_status_id'] as ApprovalStatus];
  if (!status) return;
  const step = {
    created_at: record['created_at'],
    updated_at: record['updated_at'],
    owner_id: record['owner_id'],
    approvable_type: modelType(model),
    approvable_id: record.id,
    comment: '',
  };
  const request = { type_id: ApprovalType.REQUEST, status_id: ApprovalStepStatus.NONE, order: 0 };
  rows.add('approvals', { ...step, ...request, approver_id: record['owner_id'] });
  rows.add('approvals', {
    ...step,
    type_id: ApprovalType.APPROVAL,
    status_id: status,
    order: 1,
    approver_id: manager,
    comment: status === ApprovalStepStatus.REJECTED ? rejection : '',
  });
}
