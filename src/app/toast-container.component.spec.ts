/*
 * Checks how toasts come and go, from the toast service to the list that the container would
 * render. The container is created without its template, and fake timers stand for the waiting.
 * The three helpers are set anew before each test.
 */
import { runInInjectionContext, type Signal } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { CustomToastService, type CustomToast, type CustomToastOptions } from '../core/custom-toast.service';
import { ToastContainerComponent } from './toast-container.component';

let show: (message: string, options?: Partial<CustomToastOptions>) => void;
let end: (cause: unknown) => void;
let shown: () => string[];

beforeEach(() => {
  vi.useFakeTimers();
  const injector = createInjector();
  const service = injector.get(CustomToastService);
  const container = runInInjectionContext(injector, () => new ToastContainerComponent());
  // The field is protected, so the cast is needed to read it without rendering.
  const { toasts } = container as unknown as { toasts: Signal<CustomToast[]> };
  show = (message, options) => service.createToast({ message, ...options });
  end = (cause) => service.end(cause);
  shown = () => toasts().map(({ message }) => message);
});
afterEach(() => void vi.useRealTimers());

// Order 1 is shown at 0 and again at 4000 ms, Order 2 at 2000. At 6000 both stand; by 7000 Order 2
// is gone, while Order 1, counted from its second showing, is gone by 9000.
it('shows one notice for one thing, as long as the last of them would stand', async () => {
  for (const order of [1, 2, 1]) {
    show(`Order ${order} has been approved.`);
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect(shown()).toEqual(['Order 1 has been approved.', 'Order 2 has been approved.']);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual(['Order 1 has been approved.']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(shown()).toEqual([]);
});

it('keeps what has to be seen until it is tapped or untrue', async () => {
  show('No connection', { key: 'offline', stays: true });
  show('No connection', { key: 'offline', stays: true });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shown()).toEqual(['No connection']);
  end('offline');
  expect(shown()).toEqual([]);
  // Both share the key but not the place, so ending by place takes away just one of them.
  for (const place of ['order 1', 'order 2']) show(`Nobody can approve ${place}`, { key: 'waits', stays: true, place });
  end('order 1');
  expect(shown()).toEqual(['Nobody can approve order 2']);
});
