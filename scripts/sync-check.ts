import '@angular/compiler';
import { parseArgs } from 'node:util';
import { randomHistory, type Action } from '../testing/sync-histories/actions';
import { History, type Outcome } from '../testing/sync-histories/history';
import { shorten } from '../testing/sync-histories/shorten';
import { SUBJECTS } from '../testing/sync-histories/subjects';

// Lives through random histories of one device and its back end, and says of the first that breaks the promise what it
// needed to do so: `npm run sync-check -- --seed 7 --runs 2000 --length 40 --of visits`.

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    runs: { type: 'string', default: '500' },
    length: { type: 'string', default: '40' },
    of: { type: 'string', default: Object.keys(SUBJECTS).join() },
  },
});
const [first, runs, length] = [values.seed, values.runs, values.length].map(Number);

const print = console.log;
// The app's own log would bury the result.
console.log = console.warn = () => undefined;

const outcomeOf = (actions: Action[], name: string): Promise<Outcome> =>
  History.run(actions, SUBJECTS[name]).catch((error: Error) => ({
    breaches: [error.stack ?? error.message],
    faults: new Map(),
  }));

for (const name of values.of.split(',')) {
  const met = new Map<string, number>();
  for (let seed = first; seed < first + runs; seed++) {
    const actions = randomHistory(seed, length);
    const { breaches, faults } = await outcomeOf(actions, name);
    for (const [kind, times] of faults) met.set(String(kind), (met.get(String(kind)) ?? 0) + times);
    if (!breaches.length) continue;
    const short = await shorten(actions, async (shorter) => (await outcomeOf(shorter, name)).breaches.length > 0);
    print(`Seed ${seed} breaks the promise for ${name}:`);
    for (const action of short) print(`  ${JSON.stringify(action)}`);
    for (const breach of (await outcomeOf(short, name)).breaches) print(`  ${breach}`);
    process.exit(1);
  }
  print(`${runs} histories of ${length} events kept the promise for ${name}. Faults met:`);
  for (const [kind, times] of [...met].sort()) print(`  ${kind}: ${times}`);
}
