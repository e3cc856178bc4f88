/*
 * Presses a simulated back button and records in `steps` who answered: the way back, the minimised
 * app, a window or the kit. The service registers its answers with a rank, as it would on a
 * device, and `press` runs the one that ranks highest. The clock stands still unless a test moves
 * it, which decides what counts as a double tap.
 */
import { DOCUMENT } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { NoticesService } from '../core/notices.service';
import { AppWindow } from '../platform/app-window';
import { BackService } from './back.service';

/**
 * Vitest moves vi.mock above the imports, so the array that its factory uses must be hoisted as
 * well.
 */
const steps = vi.hoisted((): string[] => []);
vi.mock('../shared/pages/way-back', () => ({ wayBack: () => () => steps.push('back') }));

const [WINDOW, KIT] = [100, 0];
const router = { url: '' };
let isCovered: boolean;
let notices: NoticesService;
let back: BackService;
/** Presses the button of the device, of whose answers the kit takes that of the highest rank. */
let press: (hasWindow?: boolean) => void;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  [router.url, isCovered] = ['/contacts', false];
  // Emptied in place, because the mocked way back keeps pushing into this same array.
  steps.length = 0;
  const backButton = new Subject<{ register: (rank: number, answer: () => unknown) => void }>();
  const injector = createInjector([
    { provide: AppWindow, useValue: { minimize: async () => steps.push('aside') } },
    { provide: DOCUMENT, useValue: { querySelector: () => (isCovered ? {} : null) } },
    { provide: Platform, useValue: { backButton } },
    { provide: Router, useValue: router },
  ]);
  notices = injector.get(NoticesService);
  back = injector.get(BackService);
  back.followDevice();
  press = (hasWindow = false) => {
    const answers: [number, () => unknown][] = [[KIT, () => steps.push('kit')]];
    if (hasWindow) answers.push([WINDOW, () => steps.push('window')]);
    backButton.next({ register: (rank, answer) => answers.push([rank, answer]) });
    // The service registers at 1, which beats the kit at 0 but not a window at 100. While
    // something loads it registers at 101 and beats the window, too.
    answers.sort(([a], [b]) => b - a)[0][1]();
  };
});
afterEach(() => void vi.useRealTimers());

it.each([
  ['/', 'aside'],
  ['/dashboard', 'aside'],
  ['/dashboard?version=sfa#top', 'aside'],
  ['/contacts/detail?contact=1', 'back'],
])('leads from %s as the toolbar does, or out of the app', (url, step) => {
  router.url = url;
  press();
  expect(steps).toEqual([step]);
});

it('leaves one screen for two quick presses, whichever buttons they meet', () => {
  press();
  router.url = '/dashboard';
  press();
  // The ignored press at 0 ms and this one at 200 ms both fall within 400 ms of the one before.
  // Each of them also restarts the count, so the last press is measured from 200 ms and comes 1000
  // ms later.
  vi.advanceTimersByTime(200);
  back.leave(performance.now());
  expect(steps).toEqual(['back']);
  vi.advanceTimersByTime(1000);
  press();
  expect(steps).toEqual(['back', 'aside']);
});

it('first closes a window, and leaves no screen under one that may not be closed or while taps are held back', () => {
  press(true);
  expect(steps).toEqual(['window']);
  // Now the selector finds something in front, and the service returns before it notes the time.
  // That is why the last press of this test still leads back, although the clock has not moved.
  isCovered = true;
  press();
  isCovered = false;
  const loading = notices.showLoading('synchronization.label');
  press(true);
  press();
  expect(steps).toEqual(['window']);
  loading.dismiss();
  press();
  expect(steps).toEqual(['window', 'back']);
});
