import { Injectable } from '@angular/core';
import { inTime } from '../../core/in-time';
import { DateTimeHelper } from '../../core/date-time-helper';
import type { User } from '../../database/entities/users/user';
import { WorkdayInformation } from '../../database/entities/visits/workday-information';
import { NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';

const FIVE_DAYS = 5 * 24 * 60 * 60;
/** Milliseconds for which a user who wants to begin his day waits for the back end. */
const PATIENCE = 3000;

/** Start and end of the user's working days, with the mileage of his car. Their times are local ones. */
@Injectable({ providedIn: 'root' })
export class WorkdayInformationService extends BaseRemoteModelService<WorkdayInformation> {
  readonly modelType = WorkdayInformation;
  readonly tableAlias = 'workday_information';
  readonly modelApiPath = 'workday-information';
  readonly modelStorageKey = 'workday-information';
  override readonly limit = 200;

  protected override window(since: string, user: User): RemoteQuery {
    return and(rule('owner_id', 'equal', user.id), changedSince(since));
  }

  /** The day recorded last. Where that of today is not here, another device of the user may have begun it. */
  async getLastWorkdayInformation(): Promise<WorkdayInformation | null> {
    const latest = await this.latestHere();
    if (latest && this.isFromToday(latest)) return latest;
    // Without a connection it is what this device knows. A late answer still tells the screens.
    await inTime(this.readLatest(), PATIENCE).catch(() => undefined);
    return this.latestHere();
  }

  /** Whether the user has to record his working day, since the last one is not that of today. */
  async isEntryDue(): Promise<boolean> {
    const latest = await this.getLastWorkdayInformation();
    return !latest || !this.isFromToday(latest);
  }

  isFromToday({ start_datetime }: Pick<WorkdayInformation, 'start_datetime'>): boolean {
    return start_datetime?.slice(0, 10) === DateTimeHelper.localSqlDateString();
  }

  /** The same, as far as this device knows. */
  async latestHere(): Promise<WorkdayInformation | null> {
    const [latest] = await this.findLocalWhereP({
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'created_at', order: 'DESC' },
      limit: 1,
    });
    return latest ?? null;
  }

  private async readLatest(): Promise<void> {
    const user = await this.users.getAuthenticatedUserP();
    const now = DateTimeHelper.utcSqlDateTimeString();
    const since = DateTimeHelper.fromUtcToLocalSqlDateTimeString({
      utcDateTimeString: DateTimeHelper.addSeconds(now, -FIVE_DAYS),
    });
    const query = and(rule('owner_id', 'equal', user?.id), rule('start_datetime', 'greater_or_equal', since, 'date'));
    const days = await this.storeAnswer(this.findRemoteP({ query, limit: 100 }), { table: this.getTableName() });
    if (days.length) this.notifyUpdatedData(days as { uuid: string }[]);
  }
}
