/*
 * Checks that the text of an empty list follows the latest sync date: the arriving key stands
 * while the settings hold none, and once one is set the same signal gives the list's own key.
 */
import { runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { SettingsService } from '../../core/settings.service';
import { emptyText } from './empty-text';

it('does not call a list empty before all has been read once', () => {
  const injector = createInjector(platformProviders());
  const text = runInInjectionContext(injector, () => emptyText(() => 'accounts.none'));
  expect(text()).toBe('lists.arriving');
  injector.get(SettingsService).updateUtcLatestSyncDate('2026-05-04 08:00:00');
  expect(text()).toBe('accounts.none');
});
