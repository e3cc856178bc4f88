/*
 * Keeps the `user-distributors` rows of one user in the local database. `window`, the filter of a
 * read, is built from `stays`, so a row is asked for and kept by the same condition on `user_id`.
 */
import { Injectable } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { UserDistributor } from '../../database/entities/users/user-distributor';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';

/** The distributors that the user may order through, each with its account. Each synchronisation reads all of them. */
@Injectable({ providedIn: 'root' })
export class UserDistributorService extends BaseRemoteModelService<UserDistributor> {
  readonly modelType = UserDistributor;
  readonly tableAlias = 'user_distributors';
  readonly modelApiPath = 'user-distributors';
  readonly modelStorageKey = 'user-distributors';
  override readonly apiIncludes = ['distributor'];
  override readonly limit = 500;
  protected override readonly findsGone = 'by rows';

  protected override stays(user: User) {
    return [rule('user_id', 'equal', user.id)];
  }

  /**
   * The time of the last read plays no part, so rows that have not changed since are asked for
   * again.
   */
  protected override window(_since: string, user: User) {
    return and(...this.stays(user));
  }

  /**
   * The relation is the one in `apiIncludes`; its records are accounts, hence the other table
   * name.
   */
  protected override source(): RowSource {
    return { table: this.getTableName(), includes: [{ include: 'distributor', table: 'accounts' }] };
  }
}
