import { DOCUMENT } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { Timers } from './timers';

const [MINUTE, HOUR] = [60_000, 3_600_000];
const screen = Object.assign(new EventTarget(), { hidden: false });

let timers: Timers;
let done: string[];
const note = (name: string) => () => void done.push(name);

const show = async (hidden = false) => {
  screen.hidden = hidden;
  screen.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(0);
};
/** The date goes on, the timers stand still. So it looks as well when somebody sets the clock. */
const sleep = async (milliseconds: number) => {
  await show(true);
  vi.setSystemTime(Date.now() + milliseconds);
};

beforeEach(() => {
  vi.useFakeTimers();
  done = [];
  timers = createInjector([{ provide: DOCUMENT, useValue: screen }]).get(Timers);
});
afterEach(() => vi.useRealTimers());

it('does once what became due while the phone slept, in its order, and the rest when it is due', async () => {
  timers.after(3 * HOUR, note('later'));
  const end = timers.every(10 * MINUTE, note('often'));
  timers.after(2 * MINUTE, note('soon'));
  timers.after(MINUTE, () => cancel());
  const cancel = timers.after(5 * MINUTE, note('cancelled'));
  await sleep(2 * HOUR);
  expect(done).toEqual([]);
  await show();
  expect(done).toEqual(['soon', 'often']);
  for (let looks = 0; looks < 5; looks++) await show();
  expect(done).toHaveLength(2);

  await vi.advanceTimersByTimeAsync(10 * MINUTE);
  expect(done).toEqual(['soon', 'often', 'often']);
  end();
  await vi.advanceTimersByTimeAsync(50 * MINUTE);
  expect(done).toEqual(['soon', 'often', 'often', 'later']);
});

it('waits no longer where the clock is set back, however often its user looks', async () => {
  timers.after(10 * MINUTE, note('due'));
  await sleep(-5 * 365 * 24 * HOUR);
  for (let minutes = 0; minutes < 10; minutes++) {
    expect(done).toEqual([]);
    await show();
    await vi.advanceTimersByTimeAsync(MINUTE);
  }
  expect(done).toEqual(['due']);
});

it('ends a repeated timer from within its own work', async () => {
  const end = timers.every(MINUTE, () => (done.push('once'), end()));
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(done).toEqual(['once']);
});
