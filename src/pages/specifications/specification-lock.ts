import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { Specification } from '../../database/entities/specifications/specification';
import type { CurrentUser } from '../../session/current-user';
import { ASKED } from '../../services/approvals/approvables';
import { Permission } from '../../session/permission';

const { OPEN, IN_APPROVAL, APPROVED } = ApprovalStatus;

/**
 * What the approval of a specification locks:
 * - `content`: its building parts, texts, surfaces and all else that hangs on it;
 * - `general data`: what it is about, such as its name and its types;
 * - `values`: what is still followed after the approval, such as its paint value.
 */
export type Lockable = 'content' | 'general data' | 'values';

const IS_FREE: Record<Lockable, (status: number | null) => boolean> = {
  content: (status) => status !== IN_APPROVAL && status !== APPROVED,
  'general data': (status) => status === OPEN,
  values: (status) => status === OPEN || status === APPROVED,
};

/** The part with which each column of a specification is locked. Others, such as its dates, are never locked. */
export const LOCKED_WITH: Partial<Record<string, Lockable>> = {
  name: 'general data',
  type_ids: 'general data',
  system_set_id: 'general data',
  visit_notes: 'general data',
  total_paint_value: 'values',
  fillmora_pro_value: 'values',
  is_open: 'values',
};

/** Only who has to ask for approvals is ever locked out. */
export const isLocked = (
  part: Lockable,
  { approval_status_id, request_approval }: Pick<Specification, 'approval_status_id' | 'request_approval'>,
  user: Pick<CurrentUser, 'may'>,
): boolean =>
  user.may(Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP) &&
  !IS_FREE[part](request_approval === ASKED ? IN_APPROVAL : approval_status_id);
