import { Injectable } from '@angular/core';
import { AccountOpportunityPhase } from '../../database/entities/accounts/account-opportunity-phase';
import { liveIds } from '../../database/sql';
import { Opportunity } from '../../database/entities/opportunities/opportunity';
import { saveTogether } from '../../database/save-records';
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

  /** The phases that an opportunity went through, one after the other, each with its text. */
  async history(opportunityId: number): Promise<AccountOpportunityPhase[]> {
    const phases = await this.findLocalP(
      { account_opportunity_id: opportunityId, deleted_at: null },
      joinById('std_list_items', ['phase']),
    );
    // Two of the same second keep the order in which they were stored.
    return phases.sort((one, other) => (one.created_at ?? '').localeCompare(other.created_at ?? ''));
  }

  /** Writes what changes in an opportunity that enters a phase, and its history with it: both or neither. */
  async enter(
    opportunity: { uuid: string; phase_id: number },
    account_opportunity_id: number,
  ): Promise<AccountOpportunityPhase> {
    const { phase_id } = opportunity;
    const [[entered]] = await saveTogether(this.databaseService, [
      { type: AccountOpportunityPhase, records: [{ account_opportunity_id, phase_id }] },
      { type: Opportunity, records: [opportunity] },
    ]);
    this.notifyUpdatedData([entered]);
    return entered as AccountOpportunityPhase;
  }
}
