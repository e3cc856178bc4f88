import { inject, Injectable } from '@angular/core';
import { GeolocationService, type PositionResult } from '../../../../core/geolocation.service';
import { LoggerService } from '../../../../core/logger.service';
import { UtilityService } from '../../../../core/utility.service';
import type { Visit } from '../../../../database/entities/visits/visit';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { VisitRepairs } from '../../../../services/visits/visit-repairs.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { VisitProgressService, type VisitValues } from '../../../../shared/visits/visit-progress.service';

const [CHECK_IN, CHECK_OUT] = ['sfa-visit-checkin', 'sfa-visit-checkout'];

export const NO_POSITION = { code: -1, message: 'Error trying to get geolocation.' };

/**
 * The steps of a visit of "Pellix SFA" up to its check-out. Each is stored before a screen shows it, and the visit
 * leaves by itself.
 *
 * Finding the position may take a while. What is given up `until` then changes nothing: the user may be elsewhere.
 */
@Injectable({ providedIn: 'root' })
export class VisitStepsService {
  private readonly geolocation = inject(GeolocationService);
  private readonly logger = inject(LoggerService);
  private readonly me = inject(CurrentUser);
  private readonly progress = inject(VisitProgressService);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly repairs = inject(VisitRepairs);

  /** Where the user stands. Who has to show it and cannot is told so, and nothing changes. */
  async checkIn(visit: Visit, until?: AbortSignal): Promise<void> {
    const position = await this.geolocation.getCurrentPosition({ until });
    if (until?.aborted) return;
    this.log('SFA Visit Checkin', CHECK_IN, visit, position);
    if (!position.coords && !this.me.may(Permission.ALLOW_VISIT_CHECKIN_WITHOUT_LOCATION_PELLIX_SFA_APP)) {
      await this.utility.handleError(NO_POSITION, CHECK_IN, 'common.error.geolocationSFA');
      return;
    }
    await this.begin(visit, position);
  }

  checkInWithCall(visit: Visit): Promise<void> {
    return this.begin(visit, undefined, { checked_in_with_call: 1 });
  }

  /** One that was reopened keeps time and position of its first check-out. False when it was given up. */
  async checkOut(visit: Visit, values: VisitValues, until?: AbortSignal): Promise<boolean> {
    if (visit.is_checkout_done) {
      const { checkout_latitude, checkout_longitude } = visit;
      const coords = { latitude: Number(checkout_latitude), longitude: Number(checkout_longitude) };
      this.log('SFA Visit Checkout for reopen visit', CHECK_OUT, visit, { coords });
      await this.progress.checkOutAgain(visit, values);
    } else {
      const position = await this.geolocation.getCurrentPosition({ until });
      if (until?.aborted) return false;
      this.log('SFA Visit Checkout', CHECK_OUT, visit, position);
      await this.progress.checkOut(visit, position, values);
    }
    await this.send([visit]);
    this.utility.presentI18nToast({ key: 'visitDetail.message.info.checkOutDone' });
    return true;
  }

  async reopen(visit: Visit): Promise<void> {
    await this.progress.reopen(visit);
    await this.send([visit]);
  }

  async cancel(visit: Visit, rejection_reason_id: number): Promise<void> {
    await this.progress.cancel(visit, { rejection_reason_id });
    await this.send([visit]);
  }

  /** Nobody is at two customers at once: what was left open ends. */
  private async begin(visit: Visit, position?: PositionResult, values?: VisitValues): Promise<void> {
    const begun = await this.progress.checkIn(visit, position, values);
    await this.send([visit]);
    await this.send(await this.repairs.completePreviousCheckedInVisits(begun));
    this.utility.presentI18nToast({ key: 'visitDetail.message.info.checkInDone' });
  }

  private send(visits: Pick<Visit, 'uuid'>[]): Promise<void> {
    return this.sending.send(
      visits.map(({ uuid }) => ({ table: 'visits', uuid })),
      'at once',
    );
  }

  private log(message: string, section: string, { id }: Visit, { coords }: PositionResult): void {
    const { latitude, longitude } = coords ?? {};
    void this.logger.info(message, { section, coords: JSON.stringify({ latitude, longitude }), visit_id: id });
  }
}
