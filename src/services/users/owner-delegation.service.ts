import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { OwnerDelegation } from '../../database/entities/users/owner-delegation';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';

/** The delegations that run on a day, which is the first value of the statement. */
export const RUNNING_DELEGATIONS =
  "SELECT * FROM owner_delegations WHERE deleted_at IS NULL AND ?1 BETWEEN nullif(start_date, '') AND end_date";

/**
 * For whom the user acts on an account: its owner, if that very account is delegated to the user. Else the user who
 * delegated all his accounts and owns this one, or one that is related to it.
 */
const DELEGATED_BY = `
  SELECT iif(delegation.all_accounts, delegation.source_user_id, account.owner_id)
  FROM accounts AS account, (${RUNNING_DELEGATIONS}) AS delegation
  WHERE account.id = ?2 AND CASE delegation.all_accounts
    WHEN 0 THEN delegation.id IN (
      SELECT owner_delegation_id FROM account_owner_delegation WHERE account_id = account.id AND deleted_at IS NULL)
    WHEN 1 THEN delegation.source_user_id = account.owner_id OR delegation.source_user_id IN (
      SELECT related.owner_id FROM account_relationships AS relationship
      JOIN accounts AS related ON related.id = relationship.rel_account_id
      WHERE relationship.account_id = account.id AND relationship.deleted_at IS NULL)
  END
  ORDER BY delegation.all_accounts, delegation.source_user_id <> account.owner_id, delegation.id LIMIT 1`;

/**
 * The delegations of accounts to the user, which are only read. Each run fills the table anew, so that none stays that
 * was withdrawn or given to somebody else.
 */
@Injectable({ providedIn: 'root' })
export class OwnerDelegationService extends BaseRemoteModelService<OwnerDelegation> {
  readonly modelType = OwnerDelegation;
  readonly tableAlias = 'owner_delegation';
  readonly modelApiPath = 'owner-delegations';
  readonly modelStorageKey = 'owner-delegations';
  override readonly appends = ['false'];

  protected override window(since: string, user: User) {
    return and(rule('target_user_id', 'equal', user.id), changedSince(since));
  }

  override synchronizeOneWayP(): Promise<void> {
    return this.synchronizeFirst(new Set());
  }

  /** The id of the user for whom the logged user acts on the account today, if he does. */
  async checkIfAccountIsDelegated(accountId: number): Promise<number | null> {
    const values = [DateTimeHelper.localSqlDateString(), accountId];
    const [row] = await this.databaseService.rows({ sql: DELEGATED_BY, values });
    return (row?.[0] ?? null) as number | null;
  }
}
