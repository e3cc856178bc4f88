import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues } from '../../database/connection';
import { SurveyQuestionType } from '../../database/entities/surveys/survey-question';
import { VisitStatus } from '../../database/entities/visits/visit';
import type { ColumnValue } from '../../database/table-info';
import { modelType } from '../system/model-type';
import { SurveyAnswerAttachmentService } from './survey-answer-attachment.service';

/** Answers with photos, each with its response to a store survey and the visit in which it was given. */
const PHOTO_ANSWERS = `
  SELECT DISTINCT answer.uuid FROM survey_answers AS answer
  JOIN survey_questions AS question ON question.id = answer.survey_question_id AND question.type_id = ?
  JOIN survey_responses AS response ON response.uuid = answer.survey_response_uuid AND response.respondable_type = ?
  JOIN surveys AS survey ON survey.id = response.survey_id AND survey.deleted_at IS NULL
    AND ifnull(survey.sfa_store_types_ids, '') NOT IN ('', '[]')
  JOIN visits AS visit ON visit.id = response.respondable_id`;

/** The photos with which store surveys were answered. A device keeps only those that are needed. */
@Injectable({ providedIn: 'root' })
export class StoreSurveyAnswerAttachmentService extends SurveyAnswerAttachmentService {
  override readonly modelStorageKey = 'store-survey-answer-attachment';

  /**
   * The answers of visits that are in progress today. Planned visits are stored at 12:00 of their day, whatever the
   * time zone, so the day is compared as it is stored.
   */
  override downloadWhiteList(): Promise<string[]> {
    return this.photoAnswers(
      'JOIN calendar_events AS event ON event.eventable_uuid = visit.uuid WHERE visit.status_id = ? AND event.start >= ?',
      [VisitStatus.IN_PROGRESS, DateTimeHelper.localSqlDateString()],
    );
  }

  /** As a rule none of those that were read is kept. */
  protected override unreadSince(): Promise<string> {
    return this.dates.start(this.modelStorageKey);
  }

  /** Brings the photos of one visit of a representative to his manager. */
  async syncOneWayRemoteDataByVisit(visitId: number): Promise<void> {
    const [visit] = await this.databaseService.rows({
      sql: 'SELECT owner_id FROM visits WHERE id = ?',
      values: [visitId],
    });
    if (!visit) throw new Error(`Visit ${visitId} is not on this device`);
    const whitelist = await this.photoAnswers('WHERE visit.id = ?', [visitId]);
    if (!whitelist.length) return;
    const [userId] = visit as number[];
    const remoteAttachments = await this.findRemoteByUser({ userId, sinceDate: this.dates.initial });
    await this.insertRemoteAttachments({ remoteAttachments, whitelist });
    const details = { section: 'findRemoteDataByVisit', sales_rep_id: userId, visit_id: visitId };
    void this.logger.info('Done with find remote attachments related to visit.', details);
  }

  private async photoAnswers(which: string, values: ColumnValue[]): Promise<string[]> {
    return columnValues<string>(this.databaseService, {
      sql: `${PHOTO_ANSWERS} ${which}`,
      values: [SurveyQuestionType.ATTACHMENT, modelType('Visit'), ...values],
    });
  }
}
