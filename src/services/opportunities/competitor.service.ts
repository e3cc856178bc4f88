import { Injectable } from '@angular/core';
import { Competitor } from '../../database/entities/opportunities/competitor';
import type { Opportunity } from '../../database/entities/opportunities/opportunity';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';

/** The competitors that the user meets. */
@Injectable({ providedIn: 'root' })
export class CompetitorService extends BaseRemoteModelService<Competitor> {
  readonly modelType = Competitor;
  readonly tableAlias = 'competitor';
  readonly modelApiPath = 'competitors';
  readonly modelStorageKey = 'competitors';

  protected override window(since: string, user: User) {
    return and(rule('owner_id', 'equal', user.id), changedSince(since));
  }

  /** Those that an opportunity names. */
  async of(opportunity: Pick<Opportunity, 'competitors'>): Promise<Competitor[]> {
    return this.findLocalWhereP({
      condition: 'AND',
      rules: [NOT_DELETED, { property: 'id', operator: 'in', value: opportunity.competitors }],
    });
  }
}
