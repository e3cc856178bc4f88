import { expect, it, vi } from 'vitest';
import { SHARED_TABLES, SharedRow } from '../../testing/sync-histories/shared-row';

// `npm run sync-check -- --of shared-rows` lives through as many others.
it.each(SHARED_TABLES)(
  'brings back no value of %s that somebody had replaced, whoever wrote',
  async (table) => {
    vi.spyOn(console, 'log').mockImplementation(() => undefined);
    for (let seed = 1; seed <= 10; seed++) {
      const { breaches } = await new SharedRow(table, seed).run(25);
      expect(breaches, `seed ${seed}`).toEqual([]);
    }
  },
  120_000,
);
