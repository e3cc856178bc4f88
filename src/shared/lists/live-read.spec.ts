/*
 * Drives live reads whose answers the test itself gives, so that they can arrive in an order of
 * its choosing. Each call of the shared read function adds an entry to one list, and its index
 * tells the turn in which it was asked: entry 0 comes from the effect at the start, later ones
 * from a reload, a changed signal or a write. Effects and promise callbacks need a turn of the
 * event loop, so the tests settle before they look at the signals.
 */
import { DOCUMENT, ElementRef, runInInjectionContext, signal, type Injector, type WritableSignal } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { ViewUpdateService } from '../../database/view-update.service';
import { liveRead, type LiveRead } from './live-read';

let injector: Injector;
/** Reads under way: each is answered by the test. */
let reads: { month: string; answer: (value: string[]) => void; fail: () => void }[];
let month: WritableSignal<string>;
let live: LiveRead<string[]>;

const settle = () => new Promise((resolve) => setTimeout(resolve));
const shown = () => [live.state(), live.value()];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  injector = createInjector(platformProviders());
  reads = [];
  month = signal('May');
  // The month is asked for synchronously inside the promise executor, so the effect that calls
  // this tracks it and a change starts another read.
  const read = () =>
    new Promise<string[]>((answer, reject) =>
      reads.push({ month: month(), answer, fail: () => reject(new Error('The disk is gone')) }),
    );
  live = runInInjectionContext(injector, () => liveRead({ read, tables: ['visits'], uuids: () => ['plan'] }));
  // The first effect has run after this, so each test begins with one read under way.
  await settle();
});

it('reads anew when its signals change, and never shows an answer to an earlier question', async () => {
  expect(shown()).toEqual(['loading', undefined]);
  month.set('June');
  await settle();
  reads[0].answer(['of May']);
  await settle();
  expect(shown()).toEqual(['loading', undefined]);
  reads[1].answer(['of June']);
  await settle();
  expect(reads.map((read) => read.month)).toEqual(['May', 'June']);
  expect(shown()).toEqual(['ready', ['of June']]);
});

it('shows the first answer while writes keep asking for newer ones, but no older one after it', async () => {
  // Three reads are now under way. The answer to turn 2 makes 2 the oldest wanted turn, so turn 1
  // is dropped when it comes, while turn 3 may still replace what is shown.
  void live.reload();
  void live.reload();
  reads[1].answer(['second']);
  await settle();
  reads[0].answer(['first']);
  await settle();
  expect(live.value()).toEqual(['second']);
  reads[2].answer([]);
  await settle();
  expect(shown()).toEqual(['empty', []]);
});

it('keeps what is shown when a renewal fails, but not under another question', async () => {
  reads[0].fail();
  await settle();
  expect(live.state()).toBe('failed');
  void live.reload();
  expect(live.state()).toBe('loading');
  reads[1].answer(['of May']);
  await settle();

  void live.reload();
  reads[2].fail();
  await settle();
  expect(shown()).toEqual(['ready', ['of May']]);
  // A changed signal is no renewal: when its read fails, the rows of May must go, because they
  // would stand under June.
  month.set('June');
  await settle();
  reads[3].fail();
  await settle();
  expect(shown()).toEqual(['failed', undefined]);
});

it('goes on loading until it is known what to ask for', async () => {
  const id = signal(0);
  const read = async () => (id() ? ['of the record'] : []);
  live = runInInjectionContext(injector, () => liveRead({ read, isReady: () => id() > 0 }));
  await settle();
  await live.reload();
  expect(shown()).toEqual(['loading', undefined]);
  id.set(1);
  await settle();
  expect(shown()).toEqual(['ready', ['of the record']]);
});

it.each([
  ['a table that it names', { 'some-uuid': 'visits' }, 2],
  ['a row that it names', { plan: 'visit_plans' }, 2],
  ['anything else', { 'some-uuid': 'visit_plans' }, 1],
])('after a write to %s', async (_, uuidsMap, count) => {
  injector.get(ViewUpdateService).setUUidsMap({ uuidsMap });
  await new Promise((resolve) => setTimeout(resolve, 350));
  expect(reads).toHaveLength(count);
});

it('leaves a window as it is that closes with what it has written', async () => {
  // The page contains whatever it is asked about, so an empty object can serve as the host and the
  // events sent to the page count as its own.
  const page = Object.assign(new EventTarget(), { contains: () => true });
  const window = createInjector([
    ...platformProviders(),
    { provide: DOCUMENT, useValue: page },
    { provide: ElementRef, useValue: { nativeElement: {} } },
  ]);
  const read = vi.fn(async () => ['a free month']);
  runInInjectionContext(window, () => liveRead({ read, tables: ['visit_plans'] }));
  await settle();
  window.get(ViewUpdateService).setUUidsMap({ uuidsMap: { plan: 'visit_plans' } });
  // The page leaves after the write but before the gathered writes are acted on, so visibility has
  // to be checked again at that later moment.
  page.dispatchEvent(new Event('ionViewWillLeave'));
  await new Promise((resolve) => setTimeout(resolve, 350));
  expect(read).toHaveBeenCalledOnce();
});
