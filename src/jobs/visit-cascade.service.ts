import { inject, Injectable } from '@angular/core';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import { wholeUnsent } from '../services/record-parts';
import { CalendarEventService } from '../services/visits/calendar-event.service';
import { VisitAttendeeService } from '../services/visits/visit-attendee.service';
import { VisitService } from '../services/visits/visit.service';
import { isDraft } from '../services/visits/whole-visits';
import { PartFailures } from '../sync/part-failures';
import type { PushResult } from '../sync/row-push';
import type { RecordSender } from './record-sender';

/** Sends a visit with its time, then who takes part in it. */
@Injectable({ providedIn: 'root' })
export class VisitCascade implements RecordSender {
  private readonly database = inject(DatabaseService);
  private readonly attendeeService = inject(VisitAttendeeService);
  private readonly eventService = inject(CalendarEventService);
  private readonly visitService = inject(VisitService);

  async push(uuid: string): Promise<PushResult> {
    // Somebody may have changed a visit there that was deleted here: then it is back.
    await this.visitService.readBeforeSending([uuid]);
    const visit = await this.visitService.findOneLocalP({ uuid });
    const failures = new PartFailures();
    if (visit?.deleted_at) {
      await this.sendAttendees(failures, uuid, true);
      // Without the visit nothing would lead to them any more, should one of them have failed.
      failures.tell();
      return this.visitService.push(uuid);
    }
    const result = await failures.attempt(() => this.visitService.push(uuid));
    // Who takes part in a new visit waits until the back end has it.
    if (!result && !visit?.id) failures.tell();
    if (result) {
      // A deleted time did not travel with the visit.
      const events = await this.eventService.findLocalP({ eventable_uuid: uuid });
      for (const event of events) await failures.attempt(() => this.eventService.push(event.uuid));
    }
    await this.sendAttendees(failures, uuid);
    failures.tell();
    return result!;
  }

  /** Those that leave with their plan are not among them. */
  async unsentUuids(): Promise<string[]> {
    const sql =
      `SELECT uuid FROM visits AS t WHERE ${wholeUnsent('visits', 't')} ` +
      `AND NOT (${isDraft('t')} AND ifnull(visit_plan_uuid, '') IN (SELECT uuid FROM visit_plans))`;
    return columnValues<string>(this.database, { sql });
  }

  private async sendAttendees(failures: PartFailures, uuid: string, onlyDeleted = false): Promise<void> {
    const attendees = await this.attendeeService.getVisitAttendeesP({ visit: { uuid }, ignoreDeleted: false });
    const sent = onlyDeleted ? attendees.filter((attendee) => attendee.deleted_at) : attendees;
    for (const attendee of sent) await failures.attempt(() => this.attendeeService.push(attendee.uuid));
  }
}
