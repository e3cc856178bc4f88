import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { approvalTone } from './approval-tone';

const english = JSON.parse(readFileSync('public/assets/i18n/en.json', 'utf8'));
const textOf = (key: string) => key.split('.').reduce((texts, name) => texts?.[name], english);

it.each([
  [590001, 'open', 'Draft'],
  [590002, 'wait', 'In Approval'],
  [590003, 'good', 'Approved'],
  [590004, 'bad', 'Rejected'],
  [590005, 'wait', 'In cancelation'],
])('shows the status %i in the tone "%s" as "%s"', (status, tone, text) => {
  expect(approvalTone(status)?.tone).toBe(tone);
  expect(textOf(approvalTone(status)!.text)).toBe(text);
});

it.each([null, undefined, 0, 1])('shows nothing for the status %s', (status) => {
  expect(approvalTone(status)).toBeUndefined();
});
