import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues, WriteLock } from '../../database/connection';
import { SurveyAnswer } from '../../database/entities/surveys/survey-answer';
import { SurveyQuestionType } from '../../database/entities/surveys/survey-question';
import { remember, valuesWhenRead } from '../../database/read-memory';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { Read } from '../../sync/model-reading';
import type { ParentRows } from '../../sync/known-parents';
import { PartFailures } from '../../sync/part-failures';
import type { RemoteRow } from '../../sync/remote-api.service';
import { unsent } from '../../sync/row-markers';
import type { PushResult, RemoteRows } from '../../sync/row-push';
import { storeRows } from '../../sync/store-rows';
import { wholeUnsent } from '../record-parts';
import { listIn } from '../system/text-list';
import { MOVE_PHOTOS, REPLACED_ANSWERS } from './competing-answers';
import { LOCAL_SURVEYS } from './local-surveys';
import { listPhotos } from './photo-lists';
import { SurveyAnswerAttachmentService } from './survey-answer-attachment.service';

/** An answer with its question, whose columns begin with "survey_question_". */
export type AnswerWithQuestion = SurveyAnswer & { survey_question_type_id: SurveyQuestionType | null };

/** Finding the answer to a question and saving it are two steps: two at once would give the question two answers. */
const saving = new WriteLock();

/** The answers to the surveys: one to each question of a response. */
@Injectable({ providedIn: 'root' })
export class SurveyAnswerService extends BaseRemoteModelService<SurveyAnswer> {
  private readonly photos = inject(SurveyAnswerAttachmentService);

  readonly modelType = SurveyAnswer;
  readonly tableAlias = 'survey_answer';
  readonly modelApiPath = 'survey-answers';
  readonly modelStorageKey: string = 'survey-answers';
  override readonly limit = 500;

  /** The surveys whose answers are read: fixed SQL. */
  protected readonly surveys: string = LOCAL_SURVEYS;

  protected override parents(): ParentRows {
    return {
      field: 'survey_response_uuid',
      type: 'string',
      ids: `SELECT uuid AS id FROM survey_responses WHERE survey_id IN (${this.surveys})`,
    };
  }

  protected override hasChanges(): string {
    return wholeUnsent('survey_answers', 't');
  }

  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const update = async (row: RemoteRow) => {
      const [type] = await this.questionsOfType(SurveyQuestionType.MULTIPLE_CHOICE_DROPDOWN, [row]);
      return rows.update(type ? { ...row, answer: listIn(row['answer']) } : row);
    };
    return { ...rows, update };
  }

  /** Answers wait for a new response, which the back end must have first. */
  override async unsentUuids(responseUuid: string | null = null): Promise<string[]> {
    return columnValues<string>(this.databaseService, {
      sql:
        `SELECT t.uuid FROM survey_answers AS t LEFT JOIN survey_responses AS response ` +
        `ON response.uuid = t.survey_response_uuid WHERE ${this.hasChanges()} ` +
        `AND (response.uuid IS NULL OR response.id IS NOT NULL OR NOT ${unsent('response')}) AND t.survey_response_uuid IS ifnull(?, t.survey_response_uuid)`,
      values: [responseUuid],
    });
  }

  /** The photos leave first, since the answer names them. One that fails is missing there until it is sent. */
  override async push(uuid: string): Promise<PushResult> {
    const failures = new PartFailures();
    await failures.attemptEach(await this.photos.unsentOf(uuid), (photo) => this.photos.push(photo));
    const result = await failures.attempt(() => super.push(uuid));
    failures.tell();
    return result!;
  }

  /**
   * Saves what the user answered. A question that has an answer keeps its row; what is not given stays as it is. Which
   * photos an answer has is not given but follows from the photos themselves.
   */
  protected override saveHere(answers: Partial<SurveyAnswer>[]): Promise<SurveyAnswer[]> {
    return saving.run(async () => {
      const photoQuestions = await this.questionsOfType(SurveyQuestionType.ATTACHMENT, answers);
      const known = await this.answersOf(answers);
      const records = answers.map((given) => {
        // A change to an answer that its uuid names.
        if (!given.survey_question_id) return given;
        const question = questionOf(given);
        const uuid = known.get(question) ?? given.uuid ?? crypto.randomUUID();
        known.set(question, uuid);
        const record: Partial<SurveyAnswer> = { ...given, uuid, deleted_at: given.deleted_at ?? null };
        if (photoQuestions.includes(given.survey_question_id!)) delete record.answer;
        const before = valuesWhenRead(given);
        if (before) remember(record, before);
        return record;
      });
      return super.saveHere(records);
    });
  }

  upsertLocal(answers: Partial<SurveyAnswer>[]): Promise<SurveyAnswer[]> {
    return this.upsertLocalP(answers);
  }

  getSurveyAnswersBySurveyResponseUuidP(uuid: string): Promise<AnswerWithQuestion[]> {
    const answers = { survey_response_uuid: uuid, deleted_at: null };
    const question = joinById('survey_questions', ['survey_question']);
    return this.findLocalP(answers, question) as Promise<AnswerWithQuestion[]>;
  }

  /** Stores answers that were not read by the synchronisation. */
  async takeIn(answers: RemoteRow[]): Promise<void> {
    await saving.run(async () => {
      this.gaveWay(await storeRows(this.databaseService, { table: this.getTableName() }, answers));
      await this.settle();
    });
    this.notifyUpdatedData([{}]);
  }

  /**
   * Adds photos to the lists of their answers where they are missing: an answer that comes from another device may not
   * know of them.
   */
  async checkForSurveyAnswerAttachmentUpdatesP(): Promise<void> {
    await saving.run(() => this.settle());
    await this.photos.listMissing();
  }

  /** Removes the answers of responses that are gone. */
  async removeOfResponses(uuids: string[]): Promise<void> {
    const rows = await this.databaseService.rows({
      sql: 'SELECT uuid FROM survey_answers WHERE survey_response_uuid IN (SELECT value FROM json_each(?))',
      values: [JSON.stringify(uuids)],
    });
    if (rows.length) await this.removeHere(rows.map(([uuid]) => uuid as string));
  }

  protected override async removeHere(uuids: string[]): Promise<void> {
    await this.photos.removeOfAnswers(uuids);
    await super.removeHere(uuids);
  }

  protected override async merge(read: Read, met?: Set<string>): Promise<void> {
    await saving.run(async () => {
      await super.merge(read, met);
      await this.settle();
    });
    await this.photos.removeUnlisted(read.rows.table);
  }

  /**
   * Two devices may have answered the same question, each with a row of its own. One answer stays and gets the photos
   * of both. The other is marked as deleted on this device only, and is not removed: photos may still come for it.
   */
  private async settle(): Promise<void> {
    await this.databaseService.exclusive(async () => {
      const replaced = await this.databaseService.rows({ sql: REPLACED_ANSWERS });
      const uuids = JSON.stringify(replaced.map(([uuid]) => uuid));
      // Photos of an answer with unsent changes are added to the list of the one that stays, so that they are sent with
      // it.
      const unsentOnes = JSON.stringify(replaced.filter(([, isUnsent]) => isUnsent).map(([uuid]) => uuid));
      const photos = await this.databaseService.rows({
        sql: 'SELECT uuid FROM attachments WHERE related_model_uuid IN (SELECT value FROM json_each(?))',
        values: [unsentOnes],
      });
      const now = DateTimeHelper.utcSqlDateTimeString();
      const sql =
        "UPDATE survey_answers SET deleted_at = ?1, synced_at = max(?1, ifnull(updated_at, '')) " +
        'WHERE uuid IN (SELECT value FROM json_each(?2))';
      await this.databaseService.run([
        { sql, values: [now, uuids] },
        { sql: MOVE_PHOTOS },
        listPhotos(photos.map(([uuid]) => uuid as string)),
      ]);
    });
  }

  /** The uuids of the answers here, by response and question. A live one comes before a deleted one. */
  private async answersOf(answers: Partial<SurveyAnswer>[]): Promise<Map<string, string>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT survey_response_uuid, survey_question_id, uuid FROM survey_answers ' +
        'WHERE survey_response_uuid IN (SELECT value FROM json_each(?)) ORDER BY deleted_at IS NULL, updated_at',
      values: [JSON.stringify(answers.map((answer) => answer.survey_response_uuid))],
    });
    return new Map(
      rows.map(([survey_response_uuid, survey_question_id, uuid]) => [
        questionOf({ survey_response_uuid, survey_question_id } as Partial<SurveyAnswer>),
        uuid as string,
      ]),
    );
  }

  /** The ids of those questions of the answers that are of a type. */
  private async questionsOfType(type: SurveyQuestionType, answers: object[]): Promise<number[]> {
    const ids = (answers as Partial<SurveyAnswer>[]).map((answer) => answer.survey_question_id);
    return columnValues<number>(this.databaseService, {
      sql: 'SELECT id FROM survey_questions WHERE type_id = ? AND id IN (SELECT value FROM json_each(?))',
      values: [type, JSON.stringify(ids)],
    });
  }
}

const questionOf = ({ survey_response_uuid, survey_question_id }: Partial<SurveyAnswer>): string =>
  `${survey_response_uuid} ${survey_question_id}`;
