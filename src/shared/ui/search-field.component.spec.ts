import { NgZone, runInInjectionContext, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { SearchFieldComponent } from './search-field.component';

it('tells of each new term once, also when the one that it began with is cleared, and of no space around it', () => {
  const injector = createInjector([
    { provide: NgZone, useValue: {} },
    { provide: TranslateService, useValue: { translate: () => signal('') } },
  ]);
  const field = runInInjectionContext(injector, () => new SearchFieldComponent());
  const value = signal('Aarts');
  Object.assign(field, { value });
  const startTerm = field['startTerm']();
  const told: string[] = [];
  field.typed.subscribe((term) => {
    told.push(term);
    value.set(term);
  });
  for (const term of ['', ' ', 'Aa', 'Aa ', 'Aa Co ']) field['tell'](term);
  expect(told).toEqual(['', 'Aa', 'Aa Co']);
  // The text in the field is left to whoever types.
  expect(field['startTerm']()).toBe(startTerm);
});
