import { inject, Injectable } from '@angular/core';
import { GeolocationService, type PositionResult } from '../../../core/geolocation.service';
import { UtilityService } from '../../../core/utility.service';
import type { Visit } from '../../../database/entities/visits/visit';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { StandardListService } from '../../../services/system/standard-list.service';
import { VisitProgressService } from '../../../shared/visits/visit-progress.service';

type VisitKey = Pick<Visit, 'uuid'>;

/** A rough position is enough, if it comes soon. */
const geolocationOptions: PositionOptions = { timeout: 10_000, enableHighAccuracy: false };

/**
 * Checks visits among the activities of "Quorvane" in and out where the user stands. Each step gives the visit as it is
 * then; one that fails tells the user itself, has changed nothing and gives nothing. So does one that was given up
 * `until` the device knew its position.
 */
@Injectable({ providedIn: 'root' })
export class VisitStepsService {
  private readonly geolocation = inject(GeolocationService);
  private readonly standardLists = inject(StandardListService);
  private readonly progress = inject(VisitProgressService);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  checkIn(visit: VisitKey, until?: AbortSignal): Promise<Visit | undefined> {
    return this.takeHere('visit-checkin', until, (position) => this.progress.checkIn(visit, position));
  }

  checkOut(visit: VisitKey, visit_notes: string, until?: AbortSignal): Promise<Visit | undefined> {
    const values = { visit_notes };
    return this.takeHere('visit-checkout', until, (position) => this.progress.checkOut(visit, position, values));
  }

  /** Empties the notes of the visit, since the next check-out asks for them again. */
  reopen(visit: VisitKey): Promise<Visit | undefined> {
    return this.take('visit-reopen', () => this.progress.reopen(visit, { visit_notes: '' }));
  }

  private takeHere(
    section: string,
    until: AbortSignal | undefined,
    step: (position?: PositionResult) => Promise<Visit>,
  ): Promise<Visit | undefined> {
    return this.take(section, async () => {
      // Nobody there is asked where he is.
      if (await this.standardLists.isFromCountry('France')) return step();
      const position = await this.geolocation.getCurrentPosition({ geolocationOptions, until });
      if (until?.aborted) return undefined;
      if (position.coords) return step(position);
      const { code, message } = position;
      await this.utility.handleError({ code, message }, section, 'common.error.geolocation');
      return undefined;
    });
  }

  private async take(section: string, step: () => Promise<Visit | undefined>): Promise<Visit | undefined> {
    try {
      const visit = await step();
      if (visit) await this.sending.send({ table: 'visits', uuid: visit.uuid }, 'with the synchronisation');
      return visit;
    } catch (error) {
      await this.utility.handleError(error, section);
      return undefined;
    }
  }
}
