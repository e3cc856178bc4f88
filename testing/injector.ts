import { Location } from '@angular/common';
import {
  DOCUMENT,
  Injector,
  ɵChangeDetectionScheduler,
  ɵEffectScheduler,
  ɵINJECTOR_SCOPE,
  type FactoryProvider,
  type Provider,
} from '@angular/core';
import { Router } from '@angular/router';
import { FakeRouter } from './router';

/** Effects run soon after what they depend on has changed. In the app the screen sees to it. */
const effects: FactoryProvider = {
  provide: ɵChangeDetectionScheduler,
  useFactory: (scheduler: ɵEffectScheduler) => ({
    runningTick: false,
    notify: () => queueMicrotask(() => scheduler.flush()),
  }),
  deps: [ɵEffectScheduler],
};

const browser: Provider[] = [
  { provide: DOCUMENT, useFactory: () => new EventTarget(), deps: [] },
  { provide: Location, useValue: { path: () => '/' } },
  { provide: FakeRouter, useFactory: () => new FakeRouter(), deps: [] },
  { provide: Router, useExisting: FakeRouter },
];

/**
 * The app's services without a page: each is created when first asked for, as in the app.
 * Give stand-ins for what a test machine lacks, such as the device's services.
 */
export function createInjector(providers: Provider[] = []): Injector {
  return Injector.create({
    providers: [{ provide: ɵINJECTOR_SCOPE, useValue: 'root' }, effects, browser, ...providers],
  });
}
