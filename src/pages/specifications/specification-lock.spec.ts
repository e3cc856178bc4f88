import { expect, it } from 'vitest';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { isLocked, type Lockable } from './specification-lock';

const { OPEN, IN_APPROVAL, APPROVED, REJECTED } = ApprovalStatus;
const PARTS: Lockable[] = ['content', 'general data', 'values'];

it.each<[string, number | null, Lockable[]]>([
  ['open', OPEN, []],
  ['in approval', IN_APPROVAL, PARTS],
  ['approved', APPROVED, ['content', 'general data']],
  ['rejected', REJECTED, ['general data', 'values']],
  ['without a status', null, ['general data', 'values']],
])('locks a specification that is %s only for who asks for approvals', (_, approval_status_id, locked) => {
  const lockedFor = (may: boolean) =>
    PARTS.filter((part) => isLocked(part, { approval_status_id }, { may: () => may }));
  expect(lockedFor(true)).toEqual(locked);
  expect(lockedFor(false)).toEqual([]);
});
