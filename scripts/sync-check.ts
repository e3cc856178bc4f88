import '@angular/compiler';
import { parseArgs } from 'node:util';
import { randomHistory, type Action } from '../testing/sync-histories/actions';
import { History, type Outcome } from '../testing/sync-histories/history';
import { shorten } from '../testing/sync-histories/shorten';
import { SUBJECTS } from '../testing/sync-histories/subjects';
import { SHARED_TABLES, SharedRow } from '../testing/sync-histories/shared-row';
import { SubmittedOrder } from '../testing/sync-histories/submitted-order';
import { SubmittedPlan } from '../testing/sync-histories/submitted-plan';
import type { TwoDevices } from '../testing/sync-histories/two-devices';

// Lives through random histories of one device and its back end, and says of the first that breaks the promise what it
// needed to do so: `npm run sync-check -- --seed 7 --runs 2000 --length 40 --of visits`. Some have two devices; what
// happens there depends on what happened before, so they are not shortened.

const ON_TWO_DEVICES: Record<string, ((seed: number) => TwoDevices) | undefined> = {
  'submitted-orders': (seed) => new SubmittedOrder(seed),
  'submitted-plans': (seed) => new SubmittedPlan(seed),
  // One row of each table in turn.
  'shared-rows': (seed) => new SharedRow(SHARED_TABLES[seed % SHARED_TABLES.length], seed),
};

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '500' },
    length: { type: 'string', default: '40' },
    of: { type: 'string', default: Object.keys({ ...SUBJECTS, ...ON_TWO_DEVICES }).join() },
  },
});
const [first, runs, length] = [values.seed, values.runs, values.length].map(Number);

const print = console.log;
// The app's own log would bury the result.
console.log = console.warn = () => undefined;

const failed = (error: Error): Outcome => ({ breaches: [error.stack ?? error.message], faults: new Map() });
const outcomeOf = (actions: Action[], name: string): Promise<Outcome> =>
  History.run(actions, SUBJECTS[name]).catch(failed);

for (const name of values.of.split(',')) {
  const met = new Map<string, number>();
  for (let seed = first; seed < first + runs; seed++) {
    const onTwoDevices = ON_TWO_DEVICES[name];
    const actions = onTwoDevices ? [] : randomHistory(seed, length);
    const outcome = onTwoDevices ? onTwoDevices(seed).run(length).catch(failed) : outcomeOf(actions, name);
    const { breaches, faults } = await outcome;
    for (const [kind, times] of faults) met.set(String(kind), (met.get(String(kind)) ?? 0) + times);
    if (!breaches.length) continue;
    if (onTwoDevices) {
      print(`Seed ${seed} breaks the promise for ${name}:\n  ${breaches.join('\n  ')}`);
      process.exit(1);
    }
    const short = await shorten(actions, async (shorter) => (await outcomeOf(shorter, name)).breaches.length > 0);
    print(`Seed ${seed} breaks the promise for ${name}:`);
    for (const action of short) print(`  ${JSON.stringify(action)}`);
    for (const breach of (await outcomeOf(short, name)).breaches) print(`  ${breach}`);
    process.exit(1);
  }
  print(`${runs} histories of ${length} events kept the promise for ${name}. Faults met:`);
  for (const [kind, times] of [...met].sort()) print(`  ${kind}: ${times}`);
}
