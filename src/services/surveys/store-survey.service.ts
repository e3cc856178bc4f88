import { inject, Injectable } from '@angular/core';
import { columnValues } from '../../database/connection';
import { and, rule } from '../../sync/remote-query';
import { storeRows } from '../../sync/store-rows';
import { AccountStoreService } from '../accounts/account-store.service';
import { modelType } from '../system/model-type';
import { SurveyAnswerService } from './survey-answer.service';
import { SurveyResponseService } from './survey-response.service';
import { LOCAL_STORE_SURVEYS } from './local-surveys';
import { Surveys } from './surveys';

/** The surveys that are answered at every visit to a store of their types. */
@Injectable({ providedIn: 'root' })
export class StoreSurveyService extends Surveys {
  private readonly answers = inject(SurveyAnswerService);
  private readonly responses = inject(SurveyResponseService);
  private readonly stores = inject(AccountStoreService);

  readonly modelStorageKey = 'store-surveys';
  override readonly readPath = 'mobile-app/store-surveys';

  /**
   * Brings what a representative answered during a visit to his manager: all of it, since two devices may each have begun
   * the survey. Which of them counts is decided here as on the device of the representative.
   */
  async syncOneWayStoreSurveyData(visitId: number): Promise<void> {
    const sql = 'SELECT account_id FROM visits WHERE id = ?';
    const [visit] = await this.databaseService.rows({ sql, values: [visitId] });
    const store = await this.stores.findOneLocalP({ id: (visit?.[0] ?? 0) as number });
    const survey = store && (await this.stores.getSurveyByAccount(store));
    if (!survey) throw new Error(`The store survey of visit ${visitId} is not on this device`);

    // The visit may have been made before this survey was.
    const surveys = await columnValues<number>(this.databaseService, { sql: LOCAL_STORE_SURVEYS });
    const query = and(
      rule('survey_id', 'in', surveys),
      rule('respondable_id', 'equal', visitId),
      rule('respondable_type', 'equal', modelType('Visit'), 'text'),
    );
    const responses = await this.responses.findRemoteP({ query });
    if (!responses.length) return;
    await storeRows(this.databaseService, { table: this.responses.getTableName() }, responses);
    this.responses.notifyUpdatedData(responses);

    const answers = await this.answers.findRemoteP({
      query: and(rule('survey_response_id', 'in', responses.map(({ id }) => id))), // prettier-ignore
      limit: this.answers.limit,
    });
    await this.answers.takeIn(answers);
    const details = { section: 'sync-one-way-store-survey-data', visit_id: visitId, answers: answers.length };
    void this.logger.debug('Remote survey answers retrieved.', details);
  }
}
