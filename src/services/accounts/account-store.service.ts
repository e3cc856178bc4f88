import { inject, Injectable } from '@angular/core';
import { AccountType3, type Account } from '../../database/entities/accounts/account';
import { Survey } from '../../database/entities/surveys/survey';
import type { User } from '../../database/entities/users/user';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { modelType } from '../system/model-type';
import { UserService } from '../users/user.service';
import { AccountService } from './account.service';

const MISSING =
  "SELECT DISTINCT account_id AS id FROM visits WHERE ifnull(visit_plan_uuid, '') <> '' AND deleted_at IS NULL " +
  'AND account_id IS NOT NULL AND account_id NOT IN (SELECT id FROM accounts WHERE id IS NOT NULL)';

@Injectable({ providedIn: 'root' })
export class AccountStoreService extends AccountService {
  override readonly readPath = 'mobile-app/account-stores';
  override readonly modelStorageKey = 'account-stores';
  override readonly appends = ['parent_name'];
  protected override readonly notAdded = null;
  private readonly userService = inject(UserService);

  protected override async window(since: string): Promise<RemoteQuery> {
    return and(rule('ocf_account_type_3_id', 'equal', AccountType3.SSO), changedSince(since));
  }

  /**
   * Also reads stores that are missing here: those that a plan of somebody else visits, and that the user could not
   * read before. The stores of a team are too many to be read once more with an update of the app.
   */
  protected override async parents(user: User): Promise<ParentRows[]> {
    return [
      { field: 'id', ids: MISSING, besides: true },
      { ...(await this.userService.joiningTeam(user)), knownWithoutNote: true },
    ];
  }

  /**
   * The survey that is answered at every visit to the store. Of several it is the one that this visit has completed or
   * begun, else the newest: the office ends one and makes the next.
   */
  getSurveyByAccount(
    { store_type_id }: Pick<Account, 'store_type_id'>,
    visitId?: number | null,
  ): Promise<Survey | null> {
    const types = "iif(json_valid(sfa_store_types_ids), sfa_store_types_ids, '[]')";
    const begun =
      '(SELECT max(ifnull(complete, 0)) FROM survey_responses WHERE survey_id = surveys.id AND respondable_id = ?2 ' +
      'AND respondable_type = ?3 AND deleted_at IS NULL)';
    return this.databaseService.getRepository(Survey).findOne({
      sql:
        `deleted_at IS NULL AND EXISTS (SELECT 1 FROM json_each(${types}) WHERE CAST(value AS integer) = ?1 OR ${begun} IS NOT NULL) ` +
        `ORDER BY ${begun} DESC, active IS 0, id DESC`,
      values: [store_type_id, visitId ?? null, modelType('Visit')],
    });
  }
}
