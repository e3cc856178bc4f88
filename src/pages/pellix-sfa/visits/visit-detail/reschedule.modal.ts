/*
 * Edits the day and the time slot of a visit's calendar event and moves the event there. The form
 * starts from the event's present times, split into a local day and slot times, and `move` joins
 * them again into the times of an event. Those are written locally, announced to listeners and
 * sent, then the modal closes with `true`. The visit's own row is not written here.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { UtilityService } from '../../../../core/utility.service';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { CalendarEventService } from '../../../../services/visits/calendar-event.service';
import { eventTimes, slotTimes, type SlotTimes } from '../../../../services/visits/time-slots';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { slotFields } from '../../../../shared/visits/slot-fields';
import type { VisitAtAccount } from './open-visit.service';
import { dayOf } from './visit-days';

/**
 * The slot fields plus the day, so that one form record holds all that `eventTimes` needs.
 */
interface NewTimes extends SlotTimes {
  /** "YYYY-MM-DD", on the user's calendar. */
  day: string;
}

/** Moves a visit to another day and time. */
@Component({
  selector: 'reschedule',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="visitDetail.reschedule" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class RescheduleModal {
  private readonly events = inject(CalendarEventService);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  readonly visit = input.required<VisitAtAccount>();
  /** With `true` after a save. */
  readonly close = closeOwnModal<true>();

  /**
   * Day, start and end must be filled before a save. Both helpers read the visit inside `values`,
   * as a required input has no value yet while the fields of the class are set up.
   */
  protected readonly form = editedCopy<NewTimes>({
    values: () => ({ day: dayOf(this.visit()), ...timesOf(this.visit()) }),
    required: ['day', 'start', 'end'],
    incomplete: null,
    save: (times) => this.move(times),
  });
  protected readonly cards: RecordCard<NewTimes>[] = [
    {
      fields: [
        {
          label: 'addAttendeesTALU.startDate',
          name: 'day',
          kind: 'day',
          // Today is the earliest day to choose. It is worked out on each call, so a modal left
          // open past midnight does not keep yesterday as its limit.
          between: () => ({ min: DateTimeHelper.localSqlDateString() }),
          wide: true,
        },
        ...slotFields<NewTimes>(),
      ],
    },
  ];

  /**
   * Takes the day out of the record and leaves the rest as slot times, the two arguments of
   * `eventTimes`.
   */
  private async move({ day, ...times }: NewTimes): Promise<void> {
    const uuid = this.visit().calendar_event_uuid ?? '';
    // A visit without a stored calendar event cannot be moved. The error stops the steps below:
    // nothing is announced or sent, no success is shown and the modal stays open.
    if (!(await this.events.updateLocal(uuid, eventTimes(day, times)))) throw new Error('The visit has no time here');
    // Comes after the local write, so that whoever reads the event again on this notice finds the
    // new times.
    this.events.notifyUpdatedData([{ uuid }]);
    await this.sending.send({ table: 'calendar_events', uuid }, 'at once');
    this.utility.presentI18nToast({ key: 'visitDetail.message.info.successfulReschedule' });
    this.close(true);
  }
}

/**
 * The event's columns are optional on the visit, so undefined becomes null for `slotTimes`. As a
 * constant below the class it may be used there, because `values` first runs when a modal exists
 * and the module has long been loaded.
 */
const timesOf = (visit: VisitAtAccount): SlotTimes =>
  slotTimes({
    start: visit.calendar_event_start ?? null,
    end: visit.calendar_event_end ?? null,
    is_all_day_event: visit.calendar_event_is_all_day_event ?? null,
  });
