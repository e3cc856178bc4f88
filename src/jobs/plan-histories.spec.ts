import { expect, it, vi } from 'vitest';
import { SubmittedPlan } from '../../testing/sync-histories/submitted-plan';

// `npm run sync-check -- --of submitted-plans` lives through as many others.
it('leaves one plan, submitted or approved with exactly the visits that were submitted, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  for (let seed = 1; seed <= 15; seed++) {
    const { breaches } = await new SubmittedPlan(seed).run(30);
    expect(breaches, `npm run sync-check -- --of submitted-plans --seed ${seed} --runs 1 --length 30`).toEqual([]);
  }
}, 120_000);
