import { Injectable } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import type { ParentRows } from '../../sync/known-parents';
import { changedSince, type RemoteQuery } from '../../sync/remote-query';
import { UserService } from './user.service';

/** The colleagues that the back end chooses for the user. */
@Injectable({ providedIn: 'root' })
export class MyUserService extends UserService {
  override readonly readPath = 'mobile-app/my-users';
  override readonly limit = 500;

  /** Users are older than everything else. */
  protected override async window(since: string): Promise<RemoteQuery> {
    return changedSince(since === this.dates.initial ? '2015-01-01 00:00:00' : since);
  }

  /** A manager abroad who joins the user's team brings his own, whose records have not changed. */
  protected override async parents(user: User): Promise<ParentRows> {
    return { ...(await this.joiningTeam(user)), field: 'manager_id' };
  }
}
