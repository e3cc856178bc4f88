import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { User } from '../../database/entities/users/user';
import { where } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { teamTree } from './team-tree';

/** Of those who can be chosen for something new: who has left cannot. The back end does not say it of everybody. */
export const HAS_NOT_LEFT = where('is_active', 'is not', 0);

/** Colleagues, and who reports to whom. */
@Injectable({ providedIn: 'root' })
export class UserService extends BaseRemoteModelService<User> {
  private readonly appState = inject(AppStateService);

  readonly modelType = User;
  readonly tableAlias = 'user';
  readonly modelApiPath = 'users';
  readonly modelStorageKey = 'users';
  override readonly limit: number = 1000;

  protected override async window(since: string, user: User): Promise<RemoteQuery> {
    const { name } = await firstValueFrom(this.appState.appInfo$);
    return and(
      { ...rule('country_id', 'equal', user.country_id), id: 'country' },
      changedSince(since),
      name === AppName.QVN ? rule('is_active', 'equal', 1) : rule('left_norvelle', 'equal', 0),
    );
  }

  protected override source(): RowSource {
    // In "Pellix SFA" the office says of those who have left only that.
    const is_active = (at: (path: string) => string) => `iif(${at('left_norvelle')} = 1, 0, ${at('is_active')})`;
    return { table: this.getTableName(), columns: { assigned_roles: 'roles.data', is_active } };
  }

  /** Who reports to the user directly; by default to the logged one. */
  async getMinionList(user?: User | null): Promise<User[]> {
    const manager = user ?? (await this.users.getAuthenticatedUserP());
    return this.findLocalP({ manager_id: manager?.id ?? 0, deleted_at: null });
  }

  /** Everybody under the user, his direct reports first. */
  async getMinionsTree({ user }: { user: User }): Promise<User[]> {
    const ids = await this.getUsersMinionIds(user);
    const places = new Map(ids.map((id, place) => [id, place]));
    return (await this.findByIds(ids)).sort((a, b) => places.get(a.id!)! - places.get(b.id!)!);
  }

  async getUsersMinionIds({ id }: User): Promise<number[]> {
    const rows = await this.databaseService.rows({
      sql: 'SELECT id, manager_id FROM users WHERE id IS NOT NULL AND deleted_at IS NULL',
    });
    const reports = rows.map(([user, manager]) => ({ id: user as number, manager: manager as number | null }));
    return teamTree(id!, reports, (userId) => {
      void this.logger.debug({ section: 'getMinionsTree', userId }, 'Loop found on minions tree query.');
    });
  }

  /** For records that are read with their owners: those of somebody who joins the user's team may be older than the last read. */
  async joiningTeam(user: User): Promise<ParentRows> {
    const team = await this.getUsersMinionIds(user);
    const ids = 'SELECT value AS id FROM json_each(?)';
    return { field: 'owner_id', ids, values: [JSON.stringify(team)], besides: true };
  }

  /** Everybody under the user, and himself at the end: those whose records are his team's. */
  async getTeamIds(user: User): Promise<number[]> {
    const ids = await this.getUsersMinionIds(user);
    // He may report to himself, or to somebody under him.
    return [...ids.filter((id) => id !== user.id), user.id!];
  }

  /** The managers among the user and everybody under him, by name. */
  async getTeamManagerList(user: User): Promise<User[]> {
    const managers = await this.databaseService.rows({
      sql: 'SELECT DISTINCT manager_id FROM users WHERE manager_id IN (SELECT value FROM json_each(?))',
      values: [JSON.stringify(await this.getTeamIds(user))],
    });
    return this.findByIds(managers.map(([id]) => id as number));
  }

  findByIds(ids: number[]): Promise<User[]> {
    return this.findLocalWhereP({
      condition: 'AND',
      rules: [{ property: 'id', operator: 'in', value: ids }],
      orderBy: { sort: 'fullname' },
    });
  }
}
