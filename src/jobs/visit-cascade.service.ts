import { inject, Injectable } from '@angular/core';
import { CalendarEventService } from '../services/visits/calendar-event.service';
import { StoreVisitService } from '../services/visits/store-visit.service';
import { VisitAttendeeService } from '../services/visits/visit-attendee.service';
import { VisitService } from '../services/visits/visit.service';
import { isRefusal } from '../sync/remote-api.service';
import type { PushResult } from '../sync/row-push';
import type { RecordSender } from './record-sender';

/** Sends a visit with its time, then who takes part in it. */
@Injectable({ providedIn: 'root' })
export class VisitCascade implements RecordSender {
  private readonly attendeeService = inject(VisitAttendeeService);
  private readonly eventService = inject(CalendarEventService);
  private readonly storeVisitService = inject(StoreVisitService);
  private readonly visitService = inject(VisitService);

  async push(uuid: string): Promise<PushResult> {
    const visit = await this.visitService.findOneLocalP({ uuid });
    if (visit?.deleted_at) {
      // Without the visit nothing would lead to them any more, should one of them fail now.
      await this.sendAttendees(uuid, true);
      return this.visitService.push(uuid);
    }
    const result = await this.visitService.push(uuid);
    // A deleted time did not travel with the visit.
    for (const event of await this.eventService.findLocalP({ eventable_uuid: uuid })) {
      await this.eventService.push(event.uuid);
    }
    await this.sendAttendees(uuid);
    return result;
  }

  async unsentUuids(): Promise<string[]> {
    return [...(await this.visitService.unsentUuids()), ...(await this.storeVisitService.unsentUuids())];
  }

  /** One that the back end refuses does not keep the others here. */
  private async sendAttendees(uuid: string, onlyDeleted = false): Promise<void> {
    const attendees = await this.attendeeService.getVisitAttendeesP({ visit: { uuid }, ignoreDeleted: false });
    const refusals: unknown[] = [];
    for (const attendee of attendees) {
      if (onlyDeleted && !attendee.deleted_at) continue;
      await this.attendeeService.push(attendee.uuid).catch((error: unknown) => {
        if (!isRefusal(error)) throw error;
        refusals.push(error);
      });
    }
    if (refusals.length) throw refusals[0];
  }
}
