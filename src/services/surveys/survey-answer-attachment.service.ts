import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues, type Statement, write } from '../../database/connection';
import { AttachmentType, type Attachment } from '../../database/entities/system/attachment';
import { AttachmentService } from '../../sync/attachments/attachment.service';
import type { Read } from '../../sync/model-reading';
import type { RemoteRow } from '../../sync/remote-api.service';
import { unsent } from '../../sync/row-markers';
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
    return columnValues<string>(this.databaseService, { sql, values: [answerUuid] });
  }

  /** Brings photos that the back end has into the lists of their answers, where they are missing. */
  async listMissing(): Promise<void> {
    await this.list(await this.removeUnlisted());
  }

  /**
   * Removes the photos that another device has deleted. They are found by the lists of their answers, which lack them. Gives
   * all that are missing there. `answers` is the table that names the answers.
   */
  async removeUnlisted(answers = 'survey_answers'): Promise<string[]> {
    const missing = await this.findLocalP({
      sql:
        `type_id = ? AND deleted_at IS NULL AND id IS NOT NULL AND EXISTS (SELECT 1 FROM survey_answers AS answer ` +
        `WHERE answer.uuid = related_model_uuid AND answer.deleted_at IS NULL ` +
        `AND remote_uuid NOT IN (SELECT value FROM json_each(${photoList('answer')}))) ` +
        `AND related_model_uuid IN (SELECT uuid FROM ${answers})`,
      values: [this.attachmentType],
    });
    await this.removeGone(missing.map(({ id }) => id!));
    return missing.map(({ uuid }) => uuid);
  }

  async removeOfAnswers(answerUuids: string[]): Promise<void> {
    const sql = 'related_model_uuid IN (SELECT value FROM json_each(?))';
    const photos = await this.findLocalP({ sql, values: [JSON.stringify(answerUuids)] });
    if (photos.length) await this.deleteLocalP(photos);
  }

  findRemoteByUser({ userId, sinceDate }: { userId: number; sinceDate: string }): Promise<RemoteRow[]> {
    return this.api.listOrSilence(this.api.url(this.readPath, userId), { since: sinceDate });
  }

  protected override afterSending(uuid: string): Statement[] {
    return [listPhotos([uuid])];
  }

  /** The lists of the answers come first: which answer a photo belongs to only its row tells, which goes then. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    const sql =
      'UPDATE attachments SET deleted_at = ifnull(deleted_at, ?) WHERE uuid IN (SELECT value FROM json_each(?))';
    await this.list(uuids, { sql, values: [DateTimeHelper.utcSqlDateTimeString(), JSON.stringify(uuids)] });
    await super.removeHere(uuids);
  }

  private async list(photos: string[], ...before: Statement[]): Promise<void> {
    await write(this.databaseService, [...before, listPhotos(photos)]);
  }

  /** The back end gives all photos of a user as one list, without pages. */
  protected override async read(since: string): Promise<Read> {
    void this.showStage('fetchRemote');
    const user = await this.users.getAuthenticatedUserP();
    if (!user?.id) throw new Error('Nobody is logged in to read the photos of survey answers');
    return this.stage(await this.findRemoteByUser({ userId: user.id, sinceDate: since }));
  }
}
