/*
 * Checks which texts the filter reports as choices of the user, measured against a start that
 * already limits the end date.
 */
import { expect, it } from 'vitest';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { choicesIn, NO_FILTER, type PlanFilter } from './plan-filter';

/**
 * A fixed day instead of today, so that the expected periods do not depend on when the test runs.
 */
const START: PlanFilter = { ...NO_FILTER, endsAfter: '2026-05-04' };

it.each<[string, Partial<PlanFilter>, string[]]>([
  ['nothing for what the list begins with', {}, []],
  ['nothing once every limit is gone', { endsAfter: '' }, []],
  [
    'the statuses',
    { statuses: JSON.stringify([VisitPlanStatus.APPROVED]) },
    ['stdlistitems.selectioncommonapprovalstatus.approved'],
  ],
  ['the whole period as soon as one end is moved', { endsBefore: '2026-06-01' }, ['2026-05-04 – 2026-06-01']],
  ['a period with an open end', { endsAfter: '2026-01-01' }, ['2026-01-01 – …']],
])('names %s', (_, change, names) => {
  // The change is laid over the start: a case that sets only endsBefore still has 2026-05-04 as
  // its other end.
  expect(choicesIn({ ...START, ...change }, START)).toEqual(names);
});
