import { computed, inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { SettingsService } from '../../core/settings.service';

/**
 * What an empty list says, by translation key: "nothing here" would be wrong before a synchronisation has brought all.
 * For field initialisers.
 */
export function emptyText(text: () => string): Signal<string> {
  const settings = toSignal(inject(SettingsService).settingsState$, { requireSync: true });
  return computed(() => (settings().utcLatestSyncDate ? text() : 'lists.arriving'));
}
