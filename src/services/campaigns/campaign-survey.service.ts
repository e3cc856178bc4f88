import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { CampaignSurvey } from '../../database/entities/campaigns/campaign-survey';
import { Survey } from '../../database/entities/surveys/survey';

/** Which surveys belong to which campaign. The links come with the visits of campaigns and of users. */
@Injectable({ providedIn: 'root' })
export class CampaignSurveyService extends BaseLocalModelService<CampaignSurvey> {
  readonly modelType = CampaignSurvey;
  readonly tableAlias = 'campaign_survey';

  getSurveysByCampaignId(campaignId: number): Promise<Survey[]> {
    return this.databaseService.getRepository(Survey).find({
      sql: 'surveys.deleted_at IS NULL AND surveys.id IN (SELECT survey_id FROM campaign_surveys WHERE campaign_id = ?)',
      values: [campaignId],
    });
  }
}
