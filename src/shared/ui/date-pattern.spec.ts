import { expect, it } from 'vitest';
import { formatWallTime } from '../pipes/wall-time';
import { datePattern } from './date-pattern';

it.each([
  ['MMM dd, yyyy', 'Dec 30, 2024'],
  // In the framework's patterns these capitals mean the year of the week, which is 2025 here.
  ['YYYY-MM-dd', '2024-12-30'],
  ['yyyy-MM-dd HH:mm', '2024-12-30 18:05'],
  ['EEE d MMM', 'Mon 30 Dec'],
  ['EEEE', 'Monday'],
])('shows a date as "%s"', (pattern, text) => {
  expect(formatWallTime('2024-12-30T18:05:00', datePattern(pattern))).toBe(text);
});
