import { computed, type Signal } from '@angular/core';
import { SyncSection } from '../../sync/sync-section';
import { jobRunning } from '../ui/job-running';

/**
 * What an empty list says, by translation key: "nothing here" would be wrong as long as the first rows are on their way.
 * For field initialisers.
 */
export function emptyText(text: () => string): Signal<string> {
  const firstSynchronisation = jobRunning(SyncSection.FIRST);
  return computed(() => (firstSynchronisation() ? 'lists.arriving' : text()));
}
