import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { Task } from './task';

describe('Task', () => {
  beforeEach(() => DateTimeHelper.setDefaultTimezone('Africa/Johannesburg'));
  afterEach(() => DateTimeHelper.setDefaultTimezone(null));

  it.each([
    ['2024-05-01T12:00:00+02:00', '2024-05-01 10:00', '2024-05-01T12:00:00+02:00'],
    ['2024-05-01T23:30:59-05:00', '2024-05-02 04:30', '2024-05-02T06:30:00+02:00'],
    ['2024-05-01T10:00:00Z', '2024-05-01 10:00', '2024-05-01T12:00:00+02:00'],
    ['2024-05-01 10:00:00', '2024-05-01 10:00', '2024-05-01T12:00:00+02:00'],
    ['', null, null],
    [null, null, null],
    ['soon', null, null],
  ])('picked as %j it is due at %j UTC', (picked, due_datetime, due_datetime_iso) => {
    const task = new Task({ due_datetime: '2024-01-01 00:00:00' });
    task.due_datetime_iso = picked;
    expect(task).toMatchObject({ due_datetime, due_datetime_iso });
  });
});
