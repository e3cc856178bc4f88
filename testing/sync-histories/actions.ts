import type { FaultKind } from '../../dev-server/faults';

/** What can happen to a device, its user, his colleagues and the network, in any order. */
export type Action =
  | { kind: 'edit' | 'create' | 'delete'; row: number }
  | { kind: 'edit there' | 'create there' | 'delete there'; row: number }
  | { kind: 'two-way' | 'one-way' | 'from the initial date' | 'first' | 'rows gone' | 'send'; row: number }
  | { kind: 'restart' | 'offline' | 'online' }
  /** The two-way synchronisation of all tables, as a job. */
  | { kind: 'full sync' }
  /** Time in which the queue works. */
  | { kind: 'jobs'; seconds: number }
  | { kind: 'time'; seconds: number }
  | { kind: 'device clock'; seconds: number }
  | { kind: 'fault'; fault: FaultKind; after: number; times: number }
  /** Every request meets it until its time is over. */
  | { kind: 'outage'; fault: FaultKind; minutes: number }
  /** Only reading or only changing the rows of one table meets it. */
  | { kind: 'broken table'; row: number; fault: FaultKind; isRead: boolean; minutes: number }
  /** The back end takes no change of this row until the end of the history. */
  | { kind: 'refuse'; row: number }
  /** Happens while the synchronisation after it waits for an answer. */
  | { kind: 'meanwhile'; request: number; action: Action };

export const FAULTS: FaultKind[] = [
  'not-processed',
  'answer-lost',
  401,
  404,
  422,
  500,
  503,
  'timeout',
  'html',
  'proxy',
  'cut-off',
  'error-record',
  'terse',
];

const OUTAGES: FaultKind[] = ['not-processed', 'answer-lost', 500, 503, 'html', 'proxy'];
/** Of a single table nobody could tell that its silence is a fault. */
const OUTAGES_OF_ALL: FaultKind[] = [...OUTAGES, 'silent'];

const WEIGHTS: [number, (random: () => number) => Action][] = [
  [22, (random) => ({ kind: 'edit', row: whole(random, 100) })],
  [5, (random) => ({ kind: 'create', row: whole(random, 100) })],
  [5, (random) => ({ kind: 'delete', row: whole(random, 100) })],
  [12, (random) => ({ kind: 'edit there', row: whole(random, 100) })],
  [4, (random) => ({ kind: 'create there', row: whole(random, 100) })],
  [4, (random) => ({ kind: 'delete there', row: whole(random, 100) })],
  [12, () => ({ kind: 'two-way', row: 0 })],
  [3, () => ({ kind: 'one-way', row: 0 })],
  [2, () => ({ kind: 'from the initial date', row: 0 })],
  [1, () => ({ kind: 'first', row: 0 })],
  [6, () => ({ kind: 'full sync' })],
  [2, () => ({ kind: 'rows gone', row: 0 })],
  [12, (random) => ({ kind: 'send', row: whole(random, 100) })],
  [3, () => ({ kind: 'restart' })],
  [3, () => ({ kind: 'offline' })],
  [5, () => ({ kind: 'online' })],
  [12, (random) => ({ kind: 'jobs', seconds: whole(random, 3) === 0 ? 300 : whole(random, 5) })],
  [8, (random) => ({ kind: 'time', seconds: whole(random, 4) === 0 ? 3600 : whole(random, 90) })],
  [4, (random) => ({ kind: 'device clock', seconds: whole(random, 14400) - 7200 })],
  [
    12,
    (random) => ({
      kind: 'fault',
      fault: FAULTS[whole(random, FAULTS.length)],
      after: whole(random, 4),
      times: 1 + whole(random, 2),
    }),
  ],
  [
    4,
    (random) => ({
      kind: 'outage',
      fault: OUTAGES_OF_ALL[whole(random, OUTAGES_OF_ALL.length)],
      minutes: 1 + whole(random, 90),
    }),
  ],
  [
    4,
    (random) => ({
      kind: 'broken table',
      row: whole(random, 100),
      fault: OUTAGES[whole(random, OUTAGES.length)],
      isRead: whole(random, 2) === 0,
      minutes: 60 + whole(random, 240),
    }),
  ],
  [3, (random) => ({ kind: 'refuse', row: whole(random, 100) })],
  [
    20,
    (random) => {
      const kinds = ['edit', 'edit', 'delete', 'edit there', 'create there', 'delete there'] as const;
      const action: Action = { kind: kinds[whole(random, kinds.length)], row: whole(random, 100) };
      return { kind: 'meanwhile', request: whole(random, 5), action };
    },
  ],
];

const whole = (random: () => number, below: number) => Math.floor(random() * below);

/** The same seed gives the same numbers on every machine. */
export function randomNumbers(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

export function randomHistory(seed: number, length: number): Action[] {
  const random = randomNumbers(seed);
  const sum = WEIGHTS.reduce((total, [weight]) => total + weight, 0);
  return Array.from({ length }, () => {
    let place = random() * sum;
    const [, make] = WEIGHTS.find(([weight]) => (place -= weight) < 0)!;
    return make(random);
  });
}
