import { expect, it } from 'vitest';
import { randomHistory } from '../../testing/sync-histories/actions';
import { History } from '../../testing/sync-histories/history';

// `npm run sync-check` lives through as many others and shortens the one that fails.
it('keeps the promise through random histories of edits, faults, restarts and clock jumps', async () => {
  for (let seed = 1; seed <= 150; seed++) {
    const { breaches } = await History.run(randomHistory(seed, 25));
    expect(breaches, `npm run sync-check -- --seed ${seed} --runs 1 --length 25`).toEqual([]);
  }
}, 120_000);
