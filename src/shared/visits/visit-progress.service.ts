import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import type { PositionResult } from '../../core/geolocation.service';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import { VisitService } from '../../services/visits/visit.service';

/** Anything else that the same save writes, such as notes. */
export type VisitValues = { [Name in keyof Visit]?: Visit[Name] | unknown[] | null };

/**
 * Takes a visit from one status to the next, with time and position in one save: nothing is half done. It gives the
 * stored visit; sending it is up to the screen, and so is what a position that was not found means.
 *
 * `position` is an answer of `GeolocationService`. One without coordinates empties the columns; none leaves them alone.
 * The step has the time at which its user took it, not that at which the device has found its position.
 */
@Injectable({ providedIn: 'root' })
export class VisitProgressService {
  private readonly visits = inject(VisitService);

  checkIn(visit: Pick<Visit, 'uuid'>, position?: PositionResult, values: VisitValues = {}): Promise<Visit> {
    const status_id = VisitStatus.IN_PROGRESS;
    return this.store(visit, { ...values, ...moment('checkin', position), status_id });
  }

  checkOut(visit: Pick<Visit, 'uuid'>, position?: PositionResult, values: VisitValues = {}): Promise<Visit> {
    const status_id = VisitStatus.COMPLETED;
    return this.store(visit, { ...values, ...moment('checkout', position), status_id });
  }

  /** Completes a visit that was reopened: time and position of its first check-out stay. */
  checkOutAgain(visit: Pick<Visit, 'uuid'>, values: VisitValues = {}): Promise<Visit> {
    return this.store(visit, { ...values, status_id: VisitStatus.COMPLETED });
  }

  reopen(visit: Pick<Visit, 'uuid'>, values: VisitValues = {}): Promise<Visit> {
    return this.store(visit, { ...values, status_id: VisitStatus.IN_PROGRESS });
  }

  cancel(visit: Pick<Visit, 'uuid'>, values: VisitValues = {}): Promise<Visit> {
    return this.store(visit, { ...values, status_id: VisitStatus.CANCELED });
  }

  private async store({ uuid }: Pick<Visit, 'uuid'>, changes: VisitValues): Promise<Visit> {
    if (!(await this.visits.updateLocal(uuid, changes))) throw new Error(`Visit ${uuid} is not on this device`);
    this.visits.notifyUpdatedData([{ uuid }]);
    return (await this.visits.findOneLocalP({ uuid }))!;
  }
}

function moment(step: 'checkin' | 'checkout', position: PositionResult | undefined): VisitValues {
  const taken = { [`${step}_datetime`]: position?.asked_at ?? DateTimeHelper.utcSqlDateTimeString() };
  if (!position) return taken;
  const { coords, cn_coords } = position;
  const [latitude, longitude] = [cn_coords?.cn_lat ?? coords?.latitude, cn_coords?.cn_lon ?? coords?.longitude];
  return { ...taken, [`${step}_latitude`]: asText(latitude), [`${step}_longitude`]: asText(longitude) };
}

const asText = (degrees: number | undefined) => (degrees === undefined ? null : String(degrees));
