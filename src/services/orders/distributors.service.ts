/*
 * Describes two synchronized models to the base class they share: the links between a user and his
 * distributors, and the stocks of those distributors. Each class gives its model type, API path,
 * storage key and limit, and overrides `source()` to say how the rows of an answer fit the local
 * tables; the synchronizing itself is inherited.
 */
import { Injectable } from '@angular/core';
import { DistributorStock } from '../../database/entities/orders/distributor-stock';
import { UserDistributor } from '../../database/entities/users/user-distributor';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';

/** The distributors that the user may order through, each with its account. */
@Injectable({ providedIn: 'root' })
export class UserDistributorService extends BaseRemoteModelService<UserDistributor> {
  readonly modelType = UserDistributor;
  readonly tableAlias = 'user_distributors';
  readonly modelApiPath = 'user-distributors';
  readonly modelStorageKey = 'user-distributors';
  override readonly apiIncludes = ['distributor'];
  override readonly limit = 500;

  protected override window(since: string, user: User) {
    // Both conditions must hold, so a link of another user is left out even if it changed since
    // then.
    return and(rule('user_id', 'equal', user.id), changedSince(since));
  }

  protected override source(): RowSource {
    return { table: this.getTableName(), includes: [{ include: 'distributor', table: 'accounts' }] };
  }
}

/** How much of each product the distributors have. */
@Injectable({ providedIn: 'root' })
export class DistributorStockService extends BaseRemoteModelService<DistributorStock> {
  readonly modelType = DistributorStock;
  readonly tableAlias = 'distributor-stock';
  readonly modelApiPath = 'distributor-stocks';
  readonly modelStorageKey = 'distributor-stocks';
  override readonly readPath = 'mobile-app/my-distributor-stocks';
  override readonly limit = 200;

  /** A stock is known by its id, whatever uuid an answer gives it. */
  protected override source(): RowSource {
    // The id fills the last group with leading zeros: id 5 gives
    // 00000000-0000-4000-8000-000000000005. Without this, a new uuid from the back end would make
    // a second row of the same stock.
    return {
      table: this.getTableName(),
      columns: { uuid: (at) => `format('00000000-0000-4000-8000-%012d', ${at('id')})` },
    };
  }
}
