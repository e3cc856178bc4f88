/*
 * Lets the user edit a visit, its calendar event and its attendees in one form. `read` gathers the
 * three from local storage and turns them into form values; `save` compares the form with those
 * values and writes the differences in one call. Both ends of that comparison come from the same
 * `EditedVisit`, which is why it carries the stored records and the values side by side. The modal
 * closes with `true` after a save and without a value otherwise.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import type { CalendarEvent } from '../../database/entities/visits/calendar-event';
import type { Visit } from '../../database/entities/visits/visit';
import { CalendarEventService } from '../../services/visits/calendar-event.service';
import { eventTimes, slotTimes } from '../../services/visits/time-slots';
import { VisitAttendeeService, type VisitPerson } from '../../services/visits/visit-attendee.service';
import { attendeeChanges } from '../../services/visits/visit-people';
import { VisitService } from '../../services/visits/visit.service';
import { liveRead } from '../lists/live-read';
import { editedCopy } from '../pages/edited-copy';
import { closeOwnModal } from '../pickers/own-modal';
import { FormModalComponent } from '../ui/form-modal.component';
import { ListStateComponent } from '../ui/list-state.component';
import { EMPTY_VISIT, VisitFormComponent, type VisitFormValues } from './visit-form.component';

/**
 * What one read has found. `save` needs the records for their uuids and the day, `people` to see
 * who was there at the time, and `values` to tell what the user has changed.
 */
interface EditedVisit {
  visit: Visit;
  event: CalendarEvent;
  people: VisitPerson[];
  values: VisitFormValues;
}

/** Changes what a visit is about, its times on its day, and who takes part. Sending the visit is up to the opener. */
@Component({
  selector: 'app-add-attendees',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, ListStateComponent, VisitFormComponent],
  template: `<app-form-modal title="addAttendeesTALU.label" [form]="form" (closed)="close()">
    @if (edited.value(); as edited) {
      <app-visit-form [form]="form" [accountId]="edited.visit.account_id" />
    } @else {
      <app-list-state
        [state]="edited.state()"
        [text]="edited.state() === 'empty' ? 'addAttendeesTALU.missing' : ''"
        (retry)="edited.reload()"
      />
    }
  </app-form-modal>`,
})
export class AddAttendeesModal {
  private readonly attendees = inject(VisitAttendeeService);
  private readonly events = inject(CalendarEventService);
  private readonly visits = inject(VisitService);

  readonly visitUuid = input.required<string>();
  /** Asked before it saves: what the visit belongs to may have been locked meanwhile, of which the user has been told. */
  readonly mayChange = input<() => Promise<boolean>>(async () => true);
  /** With `true` after a save. */
  readonly close = closeOwnModal<true>();

  protected readonly edited = liveRead({ read: () => this.read(this.visitUuid()) });
  /**
   * As long as there is no visit, the form shows `EMPTY_VISIT` and is readonly. The `!` in `save`
   * relies on this: nothing may save while `edited` has no value.
   */
  protected readonly form = editedCopy<VisitFormValues>({
    values: computed(() => this.edited.value()?.values ?? EMPTY_VISIT),
    keptFor: () => this.edited.value()?.visit.uuid,
    readonly: () => !this.edited.value(),
    save: (values) => this.save(this.edited.value()!, values),
  });

  private async read(uuid: string): Promise<EditedVisit | null> {
    // The event and the people are found by the uuid of the visit, so none of the three reads has
    // to wait for another.
    const [visit, event, people] = await Promise.all([
      this.visits.findOneLocalP({ uuid, deleted_at: null }),
      this.events.findOneLocalP({ eventable_uuid: uuid, deleted_at: null }),
      this.attendees.findPeople([uuid]),
    ]);
    // Both are needed: the event gives the day and the times, and a save writes to each of them.
    if (!visit || !event) return null;
    const of = (kind: VisitPerson['kind']) => people.filter((person) => person.kind === kind);
    // Missing texts become empty ones for the form. As these values are also what `save` compares
    // with, an untouched null is not written back as an empty text.
    const values = {
      subject: event.subject ?? '',
      description: event.body ?? '',
      activity_type_ids: visit.activity_type_ids || '[]',
      ...slotTimes(event),
      users: of('user').map(({ id, name }) => ({ id, fullname: name })),
      contacts: of('contact').map(({ id, name }) => ({ id, full_name: name })),
    };
    return { visit, event, people, values };
  }

  /** Only what was changed here: everything else may be newer by now. */
  private async save({ visit, event, people, values: before }: EditedVisit, values: VisitFormValues): Promise<void> {
    // Asked first, before anything is read again or written. On a no the modal closes without
    // `true`, so the opener does not take it for a save.
    if (!(await this.mayChange()())) return this.close();
    // Gives the fields to spread into the record, or none when the form value is still the same:
    // an untouched subject leaves no `subject` key at all. It compares by identity, so a new array
    // with equal content counts as changed.
    const changed = <Value>(name: keyof VisitFormValues, value: Value) => (values[name] === before[name] ? {} : value);
    // One changed time writes both, since they are worked out together. If neither has changed,
    // spreading `false` adds nothing, and a whole-day event stays one.
    const areTimesChanged = values.start !== before.start || values.end !== before.end;
    // The kind goes with the id, because a user and a contact may have the same number.
    const chosen = [
      ...values.users.map(({ id }) => ({ kind: 'user' as const, id })),
      ...values.contacts.map(({ id }) => ({ kind: 'contact' as const, id })),
    ];
    // Read again at the moment of saving, so that the changes are worked out from three sides: who
    // was there when the form was filled, who is chosen, and who is there now.
    const now = await this.attendees.findPeople([visit.uuid]);
    // The day has to be the local one: a start of 2024-05-05 22:00:00 in UTC is 2024-05-06 in
    // Amsterdam, and cutting the UTC text would move the visit a day back.
    const day = DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString: event.start! }).slice(0, 10);
    await this.visits.saveWholeVisits([
      {
        visit: {
          uuid: visit.uuid,
          ...changed('activity_type_ids', { activity_type_ids: values.activity_type_ids }),
        },
        calendarEvent: {
          uuid: event.uuid,
          ...changed('subject', { subject: values.subject }),
          ...changed('description', { body: values.description }),
          ...(areTimesChanged && eventTimes(day, values)),
        },
        attendees: attendeeChanges(people, chosen, now),
      },
    ]);
    // Reached only once the save has gone through; if it throws, the modal stays open with what
    // was entered.
    this.close(true);
  }
}
