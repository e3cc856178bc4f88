/*
 * Checks the two dates that a direct order derives from its columns: the day it shows and the time
 * it is dated by.
 */
import { describe, expect, it } from 'vitest';
import { DirectOrder } from './direct-order';

describe('DirectOrder', () => {
  // The third time is still 30 April in UTC, so any conversion to UTC would show the wrong day.
  it.each([
    ['2024-05-01 23:30:00', '2024-05-01'],
    ['2024-05-01', '2024-05-01'],
    ['2024-05-01T00:30:00+02:00', '2024-05-01'],
    ['', ''],
  ])('shows the day of %j as it was written', (picked, day) => {
    const order = new DirectOrder();
    order.orderDate = picked;
    expect(order).toMatchObject({ order_date: picked, orderDate: day });
  });

  it.each([
    [null, 'created'],
    [0, 'created'],
    [590001, 'created'],
    [590002, 'submitted'],
    [590005, 'submitted'],
  ])('is dated by its approval status: %j gives when it was %s', (approval_status_id, date) => {
    const order = new DirectOrder({ approval_status_id, created_at: 'created', submitted_at: 'submitted' });
    expect(order.date).toBe(date);
  });
});
