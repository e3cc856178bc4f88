import { inject, Injectable } from '@angular/core';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues } from '../../database/connection';
import type { User } from '../../database/entities/users/user';
import { or, rule, type RemoteQuery } from '../../sync/remote-query';
import type { IncludedRows, RowSource } from '../../sync/row-source';
import { AccountService } from './account.service';
import { RUNNING_DELEGATIONS } from '../users/owner-delegation.service';

/** The accounts that the user works with, his own and those delegated to him, each with its last visit and order. */
@Injectable({ providedIn: 'root' })
export class MyAccountsService extends AccountService {
  private readonly appState = inject(AppStateService);

  override readonly readPath = 'mobile-app/my-accounts';
  override readonly modelStorageKey = 'my-account';
  // 350003: completed
  override readonly apiIncludes = ['primaryAddress', 'lastVisit:status_id(350003)', 'lastDirectOrder'];
  override readonly limit = 200;
  protected override readonly notAdded = null;

  protected override async window(since: string): Promise<RemoteQuery> {
    const changed = (field: string, id = field) => ({ ...rule(field, 'greater_or_equal', since, 'date'), id });
    return or(
      changed('created_at'),
      changed('updated_at'),
      changed('ownerDelegations.updated_at', 'updated_at'),
      changed('ownerDelegations.created_at', 'created_at'),
    );
  }

  protected override source(): RowSource {
    const calendarEvent: IncludedRows = {
      include: 'calendarEvent',
      table: 'calendar_events',
      // The time does not always name its visit.
      columns: { eventable_uuid: (_at, visit) => visit('uuid') },
    };
    return {
      ...super.source(),
      includes: [
        { include: 'lastVisit', table: 'visits', includes: [calendarEvent] },
        { include: 'lastDirectOrder', table: 'direct_orders' },
      ],
    };
  }

  /** In "Pellix SFA" only the accounts that the user works with stay, and those of distributors he orders through. */
  protected override ownPath(): string {
    return this.isSfa() ? this.readPath : super.ownPath();
  }

  protected override looksForGone() {
    return this.isSfa() ? 'by ids' : super.looksForGone();
  }

  protected override async stillThere(ids: number[], user: User): Promise<number[]> {
    if (!this.isSfa()) return super.stillThere(ids, user, ['primaryAddress']);
    const distributors = { sql: 'SELECT account_id FROM user_distributors' };
    return [
      ...(await super.stillThere(ids, user)),
      ...(await columnValues<number>(this.databaseService, distributors)),
    ];
  }

  private isSfa(): boolean {
    return this.appState.state.appInfo?.name === AppName.SFA;
  }

  /** The users whose accounts the user may act for today. */
  async getAllDelegatedAccountsOwnerIds(): Promise<number[]> {
    return columnValues<number>(this.databaseService, {
      sql: `SELECT DISTINCT source_user_id FROM (${RUNNING_DELEGATIONS})`,
      values: [DateTimeHelper.localSqlDateString()],
    });
  }
}
