import { Injectable } from '@angular/core';
import { AccountOpportunityPhase } from '../../database/entities/accounts/account-opportunity-phase';
import { liveIds } from '../../database/sql';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** Which phases the opportunities here went through. */
@Injectable({ providedIn: 'root' })
export class AccountOpportunityPhaseService extends BaseRemoteModelService<AccountOpportunityPhase> {
  readonly modelType = AccountOpportunityPhase;
  readonly tableAlias = 'account_opportunity_phase';
  readonly modelApiPath = 'account-opportunity-phases';
  readonly modelStorageKey = 'account-opportunity-phases';

  protected override parents(): ParentRows {
    return {
      field: 'account_opportunity_id',
      ids: liveIds('opportunities'),
    };
  }

  /** The phases of an opportunity, each with its text. */
  getAccountOpportunityPhasesHistoric(opportunityId: number): Promise<AccountOpportunityPhase[]> {
    return this.findLocalP(
      { account_opportunity_id: opportunityId, deleted_at: null },
      joinById('std_list_items', ['phase']),
    );
  }
}
