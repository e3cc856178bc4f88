import { computed, inject, type Signal } from '@angular/core';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { StandardListName } from '../../services/system/standard-list-names';
import { StandardListService } from '../../services/system/standard-list.service';
import { liveRead } from '../lists/live-read';
import type { Choice } from '../ui/choice-dialog.component';

/** The items of a standard list as the choices of a field, by their ids. None until they are read. */
export function standardListChoices(
  type: StandardListName,
  isOffered: (item: StandardListItem) => boolean = () => true,
): Signal<Choice[]> {
  const service = inject(StandardListService);
  const { value } = liveRead({ read: () => service.findLocalStdListP(type), tables: [service.getTableName()] });
  return computed(() =>
    (value() ?? []).filter(isOffered).map(({ id, value: text, i18n_key }) => ({ value: id, text: i18n_key || text! })),
  );
}
