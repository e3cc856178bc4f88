import { inject, Injectable } from '@angular/core';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues } from '../../database/connection';
import type { User } from '../../database/entities/users/user';
import { isRefusal } from '../../sync/remote-api.service';
import { chunks, MAX_ITEMS_PER_RULE, or, rule, type RemoteQuery } from '../../sync/remote-query';
import type { IncludedRows, RowSource } from '../../sync/row-source';
import { AccountService } from './account.service';
import { RUNNING_DELEGATIONS } from '../users/owner-delegation.service';

/** Customers of the user's teams. They come with these, and the list of his own accounts may lack them. */
const OF_TEAMS = 'SELECT account_id FROM account_teammembers WHERE deleted_at IS NULL';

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

  /** In "Pellix SFA" only the accounts that the user works with stay, those of his teams, and distributors he orders through. */
  protected override ownPath(): string {
    return this.isSfa() ? this.readPath : super.ownPath();
  }

  protected override looksForGone() {
    return this.isSfa() ? 'by ids' : super.looksForGone();
  }

  override async removeRemoteDeletedLocalData(): Promise<void> {
    const user = this.isSfa() ? await this.users.getAuthenticatedUserP() : null;
    if (user) await this.bringBackHidden(user);
    await super.removeRemoteDeletedLocalData();
  }

  /**
   * Customers of teams that were hidden by mistake, who would come back only when somebody changes them. Never in the step
   * that has hidden them: their contacts are read anew only where they were missing meanwhile.
   */
  private async bringBackHidden(user: User): Promise<void> {
    const hidden = { sql: `SELECT id FROM accounts WHERE deleted_at IS NOT NULL AND id IN (${OF_TEAMS})` };
    const ids = await columnValues<number>(this.databaseService, hidden);
    for (const part of chunks(ids, MAX_ITEMS_PER_RULE)) await this.stillThere(part, user);
  }

  protected override async stillThere(ids: number[], user: User): Promise<number[]> {
    const address = ['primaryAddress'];
    if (!this.isSfa()) return super.stillThere(ids, user, address);
    const teams = new Set(await columnValues<number>(this.databaseService, { sql: OF_TEAMS }));
    const [own, ofTeams] = [ids.filter((id) => !teams.has(id)), ids.filter((id) => teams.has(id))];
    // Who may not ask for them cannot learn that they are gone.
    const orAll = (error: unknown) => {
      if (isRefusal(error)) return ofTeams;
      throw error;
    };
    return [
      ...(own.length ? await super.stillThere(own, user) : []),
      ...(ofTeams.length ? await super.stillThere(ofTeams, user, address, this.modelApiPath).catch(orAll) : []),
      ...(await columnValues<number>(this.databaseService, { sql: 'SELECT account_id FROM user_distributors' })),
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
