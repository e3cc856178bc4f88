import { expect, it, vi } from 'vitest';
import { SubmittedOrder } from '../../testing/sync-histories/submitted-order';

// `npm run sync-check -- --of submitted-orders` lives through as many others.
it('submits the order that the user sees, and keeps it so on both sides, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  for (let seed = 1; seed <= 25; seed++) {
    const { breaches } = await new SubmittedOrder(seed).run(30);
    expect(breaches, `npm run sync-check -- --of submitted-orders --seed ${seed} --runs 1 --length 30`).toEqual([]);
  }
}, 120_000);
