import { Injectable } from '@angular/core';
import { AccountTeamMember } from '../../database/entities/accounts/account-team-member';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';

@Injectable({ providedIn: 'root' })
export class AccountTeammembersService extends BaseRemoteModelService<AccountTeamMember> {
  readonly modelType = AccountTeamMember;
  readonly tableAlias = 'account-teammember';
  readonly modelApiPath = 'account-team-members';
  readonly modelStorageKey = 'account-teammembers';
  override readonly apiIncludes = ['account'];
  protected override readonly findsGone = 'by ids';

  protected override stays(user: User) {
    return [rule('user_id', 'equal', user.id)];
  }

  protected override window(since: string, user: User) {
    return and(...this.stays(user), changedSince(since));
  }

  protected override source(): RowSource {
    return { table: this.getTableName(), includes: [{ include: 'account', table: 'accounts' }] };
  }
}
