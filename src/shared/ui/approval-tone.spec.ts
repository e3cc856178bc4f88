/*
 * Checks which tone and which English text each status gets, for approvals, plans, specifications,
 * orders and visits. Texts are looked up in the real translation file, so a key that is missing
 * there fails the test as well. The tables concentrate on how a local request for approval changes
 * what the stored status alone would show.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { approvalTone, orderBadge, planBadge, specificationBadge, visitBadge } from './approval-tone';

/**
 * The path is relative to the working directory, so the tests have to be run from the root of the
 * project.
 */
const english = JSON.parse(readFileSync('public/assets/i18n/en.json', 'utf8'));
/**
 * Follows a dotted key one level at a time; a missing level gives undefined, and the expectation
 * then fails with a readable difference.
 */
const textOf = (key: string) => key.split('.').reduce((texts, name) => texts?.[name], english);

it.each([
  [590001, 'open', 'Draft'],
  [590002, 'wait', 'In Approval'],
  [590003, 'good', 'Approved'],
  [590004, 'bad', 'Rejected'],
  [590005, 'open', 'In cancelation'],
])('shows the status %i in the tone "%s" as "%s"', (status, tone, text) => {
  expect(approvalTone(status)?.tone).toBe(tone);
  expect(textOf(approvalTone(status)!.text)).toBe(text);
});

// 0 and 1 are numbers but no known statuses, so their lookup finds nothing.
it.each([null, undefined, 0, 1])('shows nothing for the status %s', (status) => {
  expect(approvalTone(status)).toBeUndefined();
});

it.each([
  [590001, 1, 'Not in approval yet'],
  [null, 1, 'Not in approval yet'],
  // The back end is being asked, or its answer was lost.
  [590001, 2, 'In Approval'],
  [590001, 0, 'Draft'],
  [590001, null, 'Draft'],
  // A flag that was left behind changes nothing once the plan is decided.
  [590003, 1, 'Approved'],
  [590004, 1, 'Rejected'],
])('a plan with the status %i and the request %s is "%s"', (approval_status_id, request_approval, text) => {
  // A plan without a status counts as a draft, which is why null with the request 1 reads the same
  // as 590001.
  expect(textOf(planBadge({ approval_status_id, request_approval })!.text)).toBe(text);
});

it.each([
  [0, 'Rejected'],
  [1, 'Not in approval yet'],
  // The answer was lost, and this is what became of it.
  [2, 'Rejected'],
])('a rejected specification with the request %i is "%s"', (request_approval, text) => {
  // Only the request 1 overrides a rejection. With 2 the specification is treated like a plan, and
  // a decided plan ignores its request.
  expect(textOf(specificationBadge({ approval_status_id: 590004, request_approval })!.text)).toBe(text);
});

it.each([
  [590001, 0, null, 'open', 'Draft'],
  [590001, 1, null, 'open', 'Not in approval yet'],
  [590001, 2, null, 'wait', 'In approval'],
  [590002, 0, null, 'wait', 'In approval'],
  [590004, 0, null, 'bad', 'Rejected'],
  [590004, 0, '2024-05-01 10:00:00', 'good', 'Approved'],
  [590005, 0, '2024-05-01 10:00:00', 'wait', 'In cancelation'],
])('an order with the approval %i, request %i, cancelled %s, is %s: "%s"', (status, request, sent, tone, text) => {
  const state = { approval_status_id: status, request_approval: request, sent_cancellation_at: sent };
  // `status_id` is the same in each row, so that differences come from the approval, the request
  // and the cancellation alone. Orders take their texts from other keys than plans do, hence "In
  // approval" here and "In Approval" above.
  const badge = orderBadge({ ...state, status_id: 6930001 });
  expect([badge.tone, textOf(badge.text)]).toEqual([tone, text]);
});

it('has a text for every status of a visit', () => {
  const texts = [350001, 350002, 350003, 350004, 350005, 350006].map((status) => textOf(visitBadge(status)!.text));
  expect(texts).toEqual(['Planned', 'In progress', 'Completed', 'Canceled', 'Rejected', 'Draft']);
});
