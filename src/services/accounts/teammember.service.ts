import { Injectable } from '@angular/core';
import { Teammembers } from '../../database/entities/accounts/teammembers';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule } from '../../sync/remote-query';
import { modelType } from '../system/model-type';

const ACCOUNT = modelType('Account');

const USER = modelType('User');

/** Who belongs to the teams of accounts: the user and his direct reports. */
@Injectable({ providedIn: 'root' })
export class TeammemberService extends BaseRemoteModelService<Teammembers> {
  readonly modelType = Teammembers;
  readonly tableAlias = 'teammember';
  readonly modelApiPath = 'teammembers';
  readonly modelStorageKey = 'teammembers';

  protected override parents({ id }: User): ParentRows {
    return {
      field: 'teammember_id',
      ids: 'SELECT ? AS id UNION SELECT id FROM users WHERE manager_id = ? AND id IS NOT NULL AND deleted_at IS NULL',
      values: [id, id],
    };
  }

  protected override window(since: string) {
    return and(
      rule('teammember_type', 'equal', USER, 'text'),
      rule('targetable_type', 'equal', ACCOUNT, 'text'),
      changedSince(since),
    );
  }

  /** The places in account teams, of one user or of all. */
  findLocalAccountTeammembers(teammemberId?: number | null): Promise<Teammembers[]> {
    const ofUser = teammemberId ? { teammember_type: USER, teammember_id: teammemberId } : {};
    return this.findLocalP({ ...ofUser, targetable_type: ACCOUNT });
  }
}
