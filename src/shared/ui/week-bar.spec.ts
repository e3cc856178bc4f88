/*
 * Checks which month the week bar names for the week from 2027-02-28 to 2027-03-06, with and
 * without a chosen day.
 */
import { runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import { WeekBarComponent } from './week-bar.component';
import { weekOf } from './week-days';

it.each([
  ['the chosen day', '2027-02-28', 'February 2027'],
  ['its middle, without one', undefined, 'March 2027'],
])('a week across two months names that of %s', (_, day, expected) => {
  const app = createInjector([{ provide: LANGUAGE_TAG, useValue: () => 'en-GB' }]);
  const bar = runInInjectionContext(app, () => new WeekBarComponent());
  // Plain functions stand in for the signal inputs. A computed signal runs at its first call, so
  // `month` already reads these.
  Object.assign(bar, { days: () => weekOf('2027-02-28', 0), day: () => day });
  expect((bar as unknown as { month: () => string }).month()).toBe(expected);
});
