import { Injectable } from '@angular/core';
import { CampaignVisit } from '../../database/entities/campaigns/campaign-visit';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import type { RowSource } from '../../sync/row-source';
import { LOCAL_CAMPAIGNS } from './local-campaigns';

/** The visits that campaigns plan, with the surveys that belong to them. */
@Injectable({ providedIn: 'root' })
export class CampaignVisitService extends BaseRemoteModelService<CampaignVisit> {
  readonly modelType = CampaignVisit;
  readonly tableAlias = 'campaign_visit';
  readonly modelApiPath = 'campaign-visits';
  readonly modelStorageKey = 'campaign-visit';
  override readonly apiIncludes = ['surveys', 'surveys.questions'];

  protected override parents(): ParentRows {
    return { ...LOCAL_CAMPAIGNS, ids: 'SELECT id FROM campaigns WHERE id IS NOT NULL' };
  }

  protected override source(): RowSource {
    const questions = { include: 'questions', table: 'survey_questions', many: true };
    return {
      table: this.getTableName(),
      includes: [
        { include: 'surveys', table: 'surveys', many: true, includes: [questions] },
        {
          include: 'surveys',
          table: 'campaign_surveys',
          many: true,
          columns: { campaign_id: (_at, visit) => visit('campaign_id'), survey_id: 'id' },
        },
      ],
    };
  }
}
