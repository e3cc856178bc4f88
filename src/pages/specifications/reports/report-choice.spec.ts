/*
 * Checks that the chosen template depends on the system set id and not on the identity of the
 * specification object.
 */
import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../../testing/injector';
import { platformProviders } from '../../../../testing/platform';
import { OpenSpecification } from '../open-specification';
import { ReportChoice } from './report-choice';

// The second object is new but still has id 2, so the source of the linked signal is equal and
// 'short' stays. Id 1 differs, which runs the computation again and clears the choice.
it('keeps the template while the specification is read anew, but not for another system set', () => {
  const specification = signal({ system_set_id: 2, name: 'Silo' });
  const open = { provide: OpenSpecification, useValue: { specification } };
  const choice = createInjector([...platformProviders(), open, ReportChoice]).get(ReportChoice);
  choice.template.set('short');
  specification.set({ system_set_id: 2, name: 'Silo, north side' });
  expect(choice.template()).toBe('short');
  specification.set({ system_set_id: 1, name: 'Silo' });
  expect(choice.template()).toBe('');
});
