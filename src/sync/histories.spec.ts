import { expect, it } from 'vitest';
import { randomHistory } from '../../testing/sync-histories/actions';
import { History } from '../../testing/sync-histories/history';
import { SUBJECTS } from '../../testing/sync-histories/subjects';

// `npm run sync-check` lives through as many others and shortens the one that fails.
it.each(Object.keys(SUBJECTS))(
  'keeps the promise for %s through random histories of edits, faults, restarts and clock jumps',
  async (name) => {
    for (let seed = 1; seed <= 150; seed++) {
      const { breaches } = await History.run(randomHistory(seed, 25), SUBJECTS[name]);
      expect(breaches, `npm run sync-check -- --of ${name} --seed ${seed} --runs 1 --length 25`).toEqual([]);
    }
  },
  120_000,
);
