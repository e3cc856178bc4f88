import { inject, Injectable } from '@angular/core';
import { SurveyResponse } from '../../database/entities/surveys/survey-response';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { rule } from '../../sync/remote-query';
import { wholeUnsent } from '../record-parts';
import { LOCAL_SURVEYS } from './local-surveys';
import { SurveyAnswerService } from './survey-answer.service';

/** The user's fillings-in of the surveys here. */
@Injectable({ providedIn: 'root' })
export class SurveyResponseService extends BaseRemoteModelService<SurveyResponse> {
  private readonly answers = inject(SurveyAnswerService);

  readonly modelType = SurveyResponse;
  readonly tableAlias = 'survey_response';
  readonly modelApiPath = 'survey-responses';
  readonly modelStorageKey: string = 'survey-responses';
  override readonly limit = 500;

  /** The surveys whose responses are read: fixed SQL. */
  protected readonly surveys: string = LOCAL_SURVEYS;

  protected override parents({ id }: User): ParentRows {
    return { field: 'survey_id', ids: this.surveys, rules: [rule('owner_id', 'equal', id)] };
  }

  protected override hasChanges(): string {
    return wholeUnsent('survey_responses', 't');
  }

  protected override nameHere(): string {
    return '(SELECT title FROM surveys WHERE id = t.survey_id)';
  }

  /** The response to a survey during a visit: the first of `ofVisit`. */
  async getSurveyResponse(surveyId: number, visitId: number, campaignId?: number): Promise<SurveyResponse | null> {
    const [response] = await this.ofVisit(surveyId, visitId, campaignId);
    return response ?? null;
  }

  /**
   * The same survey can be answered once for each campaign, and once for none, which is campaign 0; without a campaign
   * any of them is meant. Two devices may each have begun one: the one further on comes first.
   */
  async ofVisit(surveyId: number, visitId: number, campaignId?: number): Promise<SurveyResponse[]> {
    const responses = await this.findLocalP({
      sql:
        'survey_id = ? AND respondable_id = ? AND deleted_at IS NULL AND ' +
        'ifnull(campaign_id, 0) = ifnull(?, ifnull(campaign_id, 0))',
      values: [surveyId, visitId, campaignId ?? null],
    });
    return responses.sort((a, b) => (b.complete ?? 0) - (a.complete ?? 0) || (b.id ?? 0) - (a.id ?? 0));
  }

  protected override async removeHere(uuids: string[]): Promise<void> {
    await this.answers.removeOfResponses(uuids);
    await super.removeHere(uuids);
  }
}
