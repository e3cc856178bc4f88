import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EventsService } from './events.service';
import { StateStore } from './state-store';

class Counter extends StateStore<{ count: number; names: string[] }> {
  constructor() {
    super({ count: 0, names: [] });
  }
}

// The error of a subscriber is thrown later, on its own, where the app's error handler finds it.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('StateStore', () => {
  it('selects the current value and then only changes, by identity', () => {
    const store = new Counter();
    const counts: number[] = [];
    const names: string[][] = [];
    store.select(({ count }) => count).subscribe((count) => counts.push(count));
    store.select((state) => state.names).subscribe((list) => names.push(list));
    const before = store.state;
    store.setState({ count: 1 });
    store.setState({ count: 1, names: [] });
    expect(counts).toEqual([0, 1]);
    expect(names).toEqual([[], []]);
    expect(before).toEqual({ count: 0, names: [] });
    expect(store.state).toEqual({ count: 1, names: [] });
  });

  it('shows every subscriber the changes in their order, also one made by a subscriber', () => {
    const store = new Counter();
    const seen: number[] = [];
    store.state$.subscribe(({ count }) => {
      if (count === 1) store.setState({ count: 2 });
    });
    store.state$.subscribe(({ count }) => seen.push(count));
    store.setState({ count: 1 });
    expect(seen).toEqual([0, 1, 2]);
  });

  it('calls the others when a subscriber fails', () => {
    const store = new Counter();
    const seen: number[] = [];
    store.state$.subscribe(({ count }) => {
      if (count === 1) throw new Error('broken subscriber');
    });
    store.state$.subscribe(({ count }) => seen.push(count));
    store.setState({ count: 1 });
    store.setState({ count: 2 });
    expect(seen).toEqual([0, 1, 2]);
    expect(() => vi.runAllTimers()).toThrow('broken subscriber');
  });
});

describe('EventsService', () => {
  it('delivers in the order of subscription, keeps nothing, and goes on after a failing handler', () => {
    const events = new EventsService();
    const calls: string[] = [];
    events.publish('saved', 'lost');
    const first = events.subscribe<string>('saved', (data) => calls.push(`first ${data}`));
    events.subscribe('saved', () => {
      throw new Error('broken handler');
    });
    events.subscribe<string>('saved', (data) => calls.push(`last ${data}`));
    events.publish('saved', 'a');
    first.unsubscribe();
    events.publish('saved', 'b');
    events.publish('other', 'c');
    expect(calls).toEqual(['first a', 'last a', 'last b']);
    expect(() => vi.runAllTimers()).toThrow('broken handler');

    events.destroy('saved');
    events.subscribe<string>('saved', (data) => calls.push(`new ${data}`));
    events.publish('saved', 'd');
    expect(calls.slice(3)).toEqual(['new d']);
  });
});
