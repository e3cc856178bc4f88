import { beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders, type FakeNetworkState } from '../../testing/platform';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { Timers } from '../core/timers';
import { HttpFailure } from '../platform/native-http';
import { NetworkState } from '../platform/network-state';
import { PersistentReads } from './persistent-reads.service';

const lost = new HttpFailure(-1, 'lost', 'contacts');
let timers: VirtualTimers;
let network: FakeNetworkState;
let reads: PersistentReads;
let asked: number;
let answers: (HttpFailure | string)[];

beforeEach(() => {
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  const injector = createInjector([...platformProviders(), { provide: Timers, useValue: timers }]);
  network = injector.get(NetworkState) as unknown as FakeNetworkState;
  reads = injector.get(PersistentReads);
  reads.running = 1;
  asked = 0;
  answers = [];
});

/** What came of a read, once there is something. */
function read(url = 'contacts') {
  const outcome: { text?: string } = {};
  const ask = async () => {
    asked++;
    const answer = answers.shift() ?? lost;
    if (typeof answer === 'string') return answer;
    throw new HttpFailure(answer.status, answer.error, answer.url);
  };
  void reads.read(url, ask).then(
    (text) => (outcome.text = text),
    ({ status }: HttpFailure) => (outcome.text = String(status)),
  );
  return outcome;
}

it('asks at once when the network returns', async () => {
  answers = [lost, lost, 'here'];
  network.online = false;
  const outcome = read();
  await timers.advance(2000);
  expect([asked, outcome.text]).toEqual([2, undefined]);
  network.online = true;
  await timers.advance();
  expect(outcome.text).toBe('here');
});

it('ends where nothing comes, and does not wait there again before something has come', async () => {
  const outcome = read();
  await timers.advance(120_000);
  expect([outcome.text, asked]).toEqual(['-1', 32]);
  const next = read();
  await timers.advance();
  expect([next.text, asked]).toEqual(['-1', 33]);
  answers = ['here', lost, 'again'];
  read();
  await timers.advance();
  const last = read();
  await timers.advance(1000);
  expect(last.text).toBe('again');
});

it.each([
  { what: 'a refusal', running: 1, failure: new HttpFailure(422, 'no', 'contacts') },
  { what: 'what a screen reads', running: 0, failure: lost },
])('does not repeat $what', async ({ running, failure }) => {
  reads.running = running;
  answers = [failure, 'here'];
  const outcome = read();
  await timers.advance(30_000);
  expect(outcome.text).toBe(String(failure.status));
});
