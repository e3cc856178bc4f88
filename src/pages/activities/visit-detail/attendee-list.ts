/*
 * Describes the attendees of a visit as a related list: how to read them, what to show of each and
 * how to add one. The services are fetched once and then used by the returned functions.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Attendee } from '../../../database/entities/visits/attendee';
import type { Visit } from '../../../database/entities/visits/visit';
import { VisitAttendeeService } from '../../../services/visits/visit-attendee.service';
import { nameColumn } from '../../../shared/lists/list-column';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { PickerService } from '../../../shared/pickers/picker.service';
import { VisitAttendeeModal } from './visit-attendee.modal';

/** The colleagues who take part in a visit. */
export function attendeeList(): RelatedList<Pick<Visit, 'uuid'>, Attendee> {
  // `inject` needs an injection context, so call this from a field initialiser or constructor.
  const pickers = inject(PickerService);
  const service = inject(VisitAttendeeService);
  const texts = inject(TranslateService);

  // A missing name falls back to a translated "not available" text, while a missing type is left
  // blank and never looked up as a key.
  return {
    title: 'attendees.label',
    empty: 'attendees.message.noAttendees',
    columns: nameColumn(
      ({ attendee_fullname }) => attendee_fullname || (texts.instant('common.na') as string),
      ({ attendee_type_i18n_key: type }) => type && (texts.instant(type) as string),
    ),
    service,
    tables: ['users'],
    read: ({ uuid }) => service.findColleagues(uuid),
    add: ({ uuid }) => pickers.open(VisitAttendeeModal, { visitUuid: uuid }),
  };
}
