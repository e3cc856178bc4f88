/*
 * Checks which times `onInsert` gives a case and whether the case then needs sending, for a new, a
 * downloaded and a sent one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { clock } from '../../../core/clock';
import { Case } from './case';

describe('Case', () => {
  beforeEach(() => {
    // Every look at the clock finds it a second later.
    let now = Date.UTC(2024, 4, 1, 10);
    // The moving clock exposes a second reading: `created_at` and `updated_at` agree only if one
    // reading serves both.
    vi.spyOn(clock, 'now').mockImplementation(() => (now += 1000));
  });

  it.each([
    ['created here', {}, true],
    ['downloaded', { created_at: '2024-04-01 08:00:00', updated_at: '2024-04-02 08:00:00' }, false],
    ['sent and read back', { updated_at: '2024-05-01 10:00:00', synced_at: '2024-05-01 10:00:00' }, false],
  ])('carries the time of its insertion when it was %s', (_, columns, needsSync) => {
    const record = new Case(columns);
    record.onInsert();
    expect(record.created_at).toMatch(/^2024-05-01 10:00:0[1-9]$/);
    expect(record.updated_at).toBe(record.created_at);
    expect(record.needsSync()).toBe(needsSync);
  });
});
