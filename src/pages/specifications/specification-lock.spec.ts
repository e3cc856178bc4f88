/*
 * Checks which parts of a specification are locked for each approval status, and that nothing is
 * locked for a user who does not have to ask for approvals. Each case is run for both kinds of
 * user.
 */
import { expect, it } from 'vitest';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { ASKED } from '../../services/approvals/approvables';
import { isLocked, type Lockable } from './specification-lock';

const { OPEN, IN_APPROVAL, APPROVED, REJECTED } = ApprovalStatus;
/**
 * Filtering keeps this order, so the expected lists in the cases have to follow it.
 */
const PARTS: Lockable[] = ['content', 'general data', 'values'];

// The optional last value is `request_approval`, 0 when left out. Two cases share the status OPEN
// and differ only in it: 1 locks nothing, while ASKED locks everything, as if the specification
// were in approval.
it.each<[string, number | null, Lockable[], number?]>([
  ['open', OPEN, []],
  ['in approval', IN_APPROVAL, PARTS],
  ['submitted here', OPEN, [], 1],
  ['perhaps in approval, as an answer was lost', OPEN, PARTS, ASKED],
  ['approved', APPROVED, ['content', 'general data']],
  ['rejected', REJECTED, ['general data', 'values']],
  ['without a status', null, ['general data', 'values']],
])(
  'locks a specification that is %s only for who asks for approvals',
  (_, approval_status_id, locked, request_approval = 0) => {
    // `may` gives the same answer whatever permission it is asked for, so this does not check
    // which permission the lock uses.
    const lockedFor = (may: boolean) =>
      PARTS.filter((part) => isLocked(part, { approval_status_id, request_approval }, { may: () => may }));
    expect(lockedFor(true)).toEqual(locked);
    expect(lockedFor(false)).toEqual([]);
  },
);
