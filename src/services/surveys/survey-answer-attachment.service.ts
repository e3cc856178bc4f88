import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { SurveyQuestionType } from '../../database/entities/surveys/survey-question';
import { AttachmentType, type Attachment } from '../../database/entities/system/attachment';
import { VisitStatus } from '../../database/entities/visits/visit';
import type { Statement } from '../../database/connection';
import type { ColumnValue } from '../../database/table-info';
import { AttachmentService } from '../../sync/attachments/attachment.service';
import type { Read } from '../../sync/base-remote-model.service';
import type { RemoteRow } from '../../sync/remote-api.service';
import { unsent } from '../../sync/row-markers';
import { modelType } from '../system/model-type';
import { listPhotos, photoList } from './photo-lists';

/** The photos with which the user answered surveys. */
@Injectable({ providedIn: 'root' })
export class SurveyAnswerAttachmentService extends AttachmentService {
  override readonly readPath = 'survey-answers/attachments';
  override readonly modelStorageKey: string = 'survey-answer-attachment';
  override readonly attachmentType = AttachmentType.OTHER;
  override readonly uploadApiRoute = 'surveys';
  override readonly relatedModelEntity = 'Survey';
  override readonly relatedObjectProperty = 'survey_answer_uuid';

  getSurveyAnswerAttachments(answerUuid: string): Promise<Attachment[]> {
    return this.findLocalP({ related_model_uuid: answerUuid, deleted_at: null });
  }

  /** Photos of an answer that have something to be sent, be it their deletion. */
  async unsentOf(answerUuid: string): Promise<string[]> {
    const sql = `SELECT uuid FROM attachments AS t WHERE related_model_uuid = ? AND ${this.ownRows()} AND ${unsent('t')}`;
    return (await this.databaseService.rows({ sql, values: [answerUuid] })).map(([uuid]) => uuid as string);
  }

  /** Brings photos that the back end has into the lists of their answers, where they are missing. */
  async listMissing(): Promise<void> {
    const missing = await this.findLocalP({
      sql:
        `type_id = ? AND deleted_at IS NULL AND id IS NOT NULL AND EXISTS (SELECT 1 FROM survey_answers AS answer ` +
        `WHERE answer.uuid = related_model_uuid AND answer.deleted_at IS NULL ` +
        `AND remote_uuid NOT IN (SELECT value FROM json_each(${photoList('answer')})))`,
      values: [this.attachmentType],
    });
    if (!missing.length) return;
    // Somebody else may have deleted the photo: then the list is right.
    await this.removeGone(missing.map(({ id }) => id!));
    await this.list(missing.map(({ uuid }) => uuid));
  }

  async removeOfAnswers(answerUuids: string[]): Promise<void> {
    const sql = 'related_model_uuid IN (SELECT value FROM json_each(?))';
    const photos = await this.findLocalP({ sql, values: [JSON.stringify(answerUuids)] });
    if (photos.length) await this.deleteLocalP(photos);
  }

  findRemoteByUser({ userId, sinceDate }: { userId: number; sinceDate: string }): Promise<RemoteRow[]> {
    return this.api.list(this.api.url(`${this.readPath}/${userId}`), { since: sinceDate });
  }

  protected override afterSending(uuid: string): Statement[] {
    return [listPhotos([uuid])];
  }

  /** A photo leaves the list of its answer before its row, which names the answer. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    const sql =
      'UPDATE attachments SET deleted_at = ifnull(deleted_at, ?) WHERE uuid IN (SELECT value FROM json_each(?))';
    await this.list(uuids, { sql, values: [DateTimeHelper.utcSqlDateTimeString(), JSON.stringify(uuids)] });
    await super.removeHere(uuids);
  }

  private async list(photos: string[], ...before: Statement[]): Promise<void> {
    await this.databaseService.exclusive(() => this.databaseService.run([...before, listPhotos(photos)]));
  }

  /** They come as one list, by their user. */
  protected override async read(since: string): Promise<Read> {
    void this.showStage('fetchRemote');
    const user = await this.users.getAuthenticatedUserP();
    if (!user?.id) throw new Error('Nobody is logged in to read the photos of survey answers');
    return this.stage(await this.findRemoteByUser({ userId: user.id, sinceDate: since }));
  }
}

/** Answers with photos, each with its response to a store survey and the visit in which it was given. */
const PHOTO_ANSWERS = `
  SELECT DISTINCT answer.uuid FROM survey_answers AS answer
  JOIN survey_questions AS question ON question.id = answer.survey_question_id AND question.type_id = ?
  JOIN survey_responses AS response ON response.uuid = answer.survey_response_uuid AND response.respondable_type = ?
  JOIN surveys AS survey ON survey.id = response.survey_id AND survey.deleted_at IS NULL
    AND ifnull(survey.sfa_store_types_ids, '') NOT IN ('', '[]')
  JOIN visits AS visit ON visit.id = response.respondable_id`;

/** The same photos for store visits, of which a device keeps only those that are needed. */
@Injectable({ providedIn: 'root' })
export class StoreSurveyAnswerAttachmentService extends SurveyAnswerAttachmentService {
  override readonly modelStorageKey = 'store-survey-answer-attachment';

  /** The answers of visits that are going on. A visit's day is the one that its time was planned for, in no zone. */
  override downloadWhiteList(): Promise<string[]> {
    return this.photoAnswers(
      'JOIN calendar_events AS event ON event.eventable_uuid = visit.uuid WHERE visit.status_id = ? AND event.start >= ?',
      [VisitStatus.IN_PROGRESS, DateTimeHelper.localSqlDateString()],
    );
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
    const rows = await this.databaseService.rows({
      sql: `${PHOTO_ANSWERS} ${which}`,
      values: [SurveyQuestionType.ATTACHMENT, modelType('Visit'), ...values],
    });
    return rows.map(([uuid]) => uuid as string);
  }
}
