/*
 * Gathers a survey, its questions and what one visit has answered into a single snapshot, and
 * writes changes back to the local tables. The snapshot is not updated by the writing methods, so
 * a caller has to read again to see what they did. Writing answers needs a response, which is
 * created first when the snapshot has none. Answers hang on a response and photos on an answer,
 * each by uuid, and this chain is followed both when reading and when deleting.
 */
import { inject, Injectable } from '@angular/core';
import type { Product } from '../../../database/entities/products/product';
import type { Survey } from '../../../database/entities/surveys/survey';
import type { SurveyAnswer } from '../../../database/entities/surveys/survey-answer';
import { SurveyQuestionType, type SurveyQuestion } from '../../../database/entities/surveys/survey-question';
import type { SurveyResponse } from '../../../database/entities/surveys/survey-response';
import { AttachmentType, type Attachment } from '../../../database/entities/system/attachment';
import { NOT_DELETED, where } from '../../../database/where-query';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { VisitInstoreProductsService } from '../../../services/products/visit-instore-products.service';
import { SurveyAnswerAttachmentService } from '../../../services/surveys/survey-answer-attachment.service';
import { SurveyAnswerService } from '../../../services/surveys/survey-answer.service';
import { SurveyQuestionService } from '../../../services/surveys/survey-question.service';
import { SurveyResponseService } from '../../../services/surveys/survey-response.service';
import { SurveyService } from '../../../services/surveys/survey.service';
import { modelType } from '../../../services/system/model-type';
import { VisitService } from '../../../services/visits/visit.service';
import { CurrentUser } from '../../../session/current-user';
import { PhotosService } from '../../../shared/pictures/photos.service';
import type { Answer } from './answer-values';

/** Which survey of which visit is open. */
export interface SurveyPlace {
  /**
   * Spread into the search as it is, so either key finds the survey.
   */
  survey: { id: number } | { uuid: string };
  visitId: number;
  /** 0 for none; left out when any will do. */
  campaignId?: number;
}

export type AskedQuestion = SurveyQuestion & { section_name?: string | null };

/** A survey with all that is stored of its answers in one visit. */
export interface OpenSurvey {
  survey: Survey;
  /**
   * Also holds deleted questions, as long as they have an answer here.
   */
  questions: AskedQuestion[];
  /** Others only read what was answered in a visit. */
  isMine: boolean;
  /**
   * Null until a response was begun and the survey was read again.
   */
  response: SurveyResponse | null;
  /** By question. */
  answers: ReadonlyMap<number, SurveyAnswer>;
  /**
   * Has an entry for each of the questions, with an empty list where there is no photo.
   */
  photos: ReadonlyMap<number, Attachment[]>;
  /** The names in the answers of photos that were deleted here. They stay there until the back end knows. */
  deletedPhotos: ReadonlySet<unknown>;
  /** The products chosen, by id. */
  products: ReadonlyMap<string, Product>;
}

export const SURVEY_TABLES = ['surveys', 'survey_questions', 'survey_responses', 'survey_answers', 'attachments'];

/** Reads a survey with its answers, and stores them. */
@Injectable({ providedIn: 'root' })
export class OpenSurveyService {
  private readonly answers = inject(SurveyAnswerService);
  private readonly me = inject(CurrentUser);
  private readonly attachments = inject(SurveyAnswerAttachmentService);
  private readonly photos = inject(PhotosService);
  private readonly products = inject(VisitInstoreProductsService);
  private readonly questions = inject(SurveyQuestionService);
  private readonly responses = inject(SurveyResponseService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly surveys = inject(SurveyService);
  private readonly visits = inject(VisitService);

  /**
   * Resolves to null when the survey is not found or is deleted. A visit that is not found does
   * not stop the reading; the survey then just counts as not mine.
   */
  async read({ survey: key, visitId, campaignId }: SurveyPlace): Promise<OpenSurvey | null> {
    const [survey, visit] = await Promise.all([
      this.surveys.findOneLocalP({ ...key, deleted_at: null }),
      this.visits.findOneLocalP({ id: visitId }),
    ]);
    if (!survey?.id) return null;
    const [allQuestions, responses] = await Promise.all([
      this.questions.findSurveyQuestions(survey.id),
      this.responses.ofVisit(survey.id, visitId, campaignId),
    ]);
    // The first response is the one that is gone on with; the others can only add to it.
    const [response = null] = responses;
    // What was answered in a response that another device had begun fills the gaps of this one.
    const counted = responses.filter((other) => (other.campaign_id || 0) === (response?.campaign_id || 0)).reverse();
    // Promise.all keeps the order of the responses, whichever query ends first. As they were
    // reversed, the answers of the current response come last, which the map below relies on.
    const answers = (
      await Promise.all(counted.map(({ uuid }) => this.answers.getSurveyAnswersBySurveyResponseUuidP(uuid)))
    ).flat();
    const [photos, deleted, products] = await Promise.all([
      this.photosOf(answers),
      this.photosOf(answers, where('deleted_at', '!=', null)),
      this.productsOf(answers),
    ]);
    // A later answer to the same question replaces an earlier one. With 4 in an older response and
    // 5 in the current one, the 5 counts.
    const answered = new Map(answers.map((answer) => [answer.survey_question_id!, answer]));
    // The row is what counts, not its text, so a deleted question stays in the list when its
    // answer is emptied.
    const questions = allQuestions.filter(({ id, deleted_at }) => !deleted_at || answered.has(id!));
    // Made from all the answers, not from the map above, so that photos of an answer that was
    // replaced still show up under their question.
    const questionOf = new Map(answers.map(({ uuid, survey_question_id }) => [uuid, survey_question_id!]));
    return {
      survey,
      questions,
      isMine: !!visit && visit.owner_id === this.me.user()?.id,
      response,
      answers: answered,
      photos: new Map(
        questions.map(({ id }) => [id!, photos.filter((photo) => questionOf.get(photo.related_model_uuid!) === id)]),
      ),
      deletedPhotos: new Set(deleted.map(({ remote_uuid }) => remote_uuid)),
      products: new Map(products.map((product) => [String(product.id), product])),
    };
  }

  async begin({ id }: Survey, { visitId, campaignId = 0 }: SurveyPlace): Promise<void> {
    await this.responses.upsertLocalP({
      survey_id: id,
      respondable_id: visitId,
      respondable_type: modelType('Visit'),
      complete: 0,
      campaign_id: campaignId,
    });
  }

  /**
   * The rows name an answer by its response and question, not by a uuid. An empty map writes
   * nothing.
   */
  async keep(response: SurveyResponse, answers: ReadonlyMap<number, Answer>): Promise<void> {
    const rows = [...answers].map(([survey_question_id, answer]) => ({
      survey_response_uuid: response.uuid,
      survey_question_id,
      ...answer,
    }));
    if (rows.length) await this.answers.upsertLocalP(rows);
  }

  /** Photos belong to an answer, which is created where the question has no other answer yet. */
  async addPhotos({ response, survey }: OpenSurvey, { id }: SurveyQuestion, addresses: string[]): Promise<void> {
    // The response must have been begun; the exclamation mark checks nothing at run time.
    const answer = { survey_response_uuid: response!.uuid, survey_question_id: id };
    // Comes before the photos because they need the uuid of the answer to point to.
    const { uuid } = await this.answers.upsertLocalP(answer);
    await this.photos.keep(addresses, () => ({
      related_model_uuid: uuid,
      type_id: AttachmentType.OTHER,
      metadata: [],
      survey_uuid: survey.uuid,
    }));
  }

  removePhoto(photo: Attachment): Promise<void> {
    return this.photos.remove(photo);
  }

  /** Answers that never left the device go with their photos. What the back end may know stays as it is. */
  async drop(answers: SurveyAnswer[]): Promise<void> {
    const unknown = answers.filter(({ synced_at }) => !synced_at);
    if (!unknown.length) return;
    // Photos go first. If the answers went first and the next step failed, photos would be left
    // that point to no answer.
    await this.attachments.deleteP(await this.photosOf(unknown));
    await this.answers.deleteLocalP(unknown);
  }

  /** Takes over the answers that only the response of another device has. Photos stay with theirs. */
  async gather({ response, answers, photos }: OpenSurvey): Promise<void> {
    // An answer with photos is left where it is, since its photos point to the uuid of that row.
    const foreign = [...answers].filter(
      ([question, answer]) => answer.survey_response_uuid !== response!.uuid && !photos.get(question)?.length,
    );
    // Only the text and its meta are copied. The uuid and the sync state belong to the row of the
    // other response.
    await this.keep(
      response!,
      new Map(foreign.map(([question, { answer, answer_meta }]) => [question, { answer, answer_meta }])),
    );
  }

  /**
   * A campaign that the response already has wins over that of the place. Without one, a place
   * with campaign 7 makes it 7.
   */
  async complete({ uuid, campaign_id }: SurveyResponse, { campaignId = 0 }: SurveyPlace): Promise<void> {
    await this.responses.upsertLocalP({ uuid, complete: 1, campaign_id: campaign_id || campaignId });
  }

  /** With its answers and their photos. */
  async send({ uuid }: SurveyResponse): Promise<void> {
    await this.savedRecords.send({ table: 'survey_responses', uuid }, 'at once');
  }

  /**
   * Finds the photos that are not deleted unless told otherwise; reading also asks for the deleted
   * ones to learn their names.
   */
  private photosOf(answers: SurveyAnswer[], which = NOT_DELETED): Promise<Attachment[]> {
    return this.attachments.findLocalWhereP({
      condition: 'AND',
      rules: [
        { property: 'related_model_uuid', operator: 'in', type: 'string', value: answers.map(({ uuid }) => uuid) },
        which,
      ],
      orderBy: { sort: 'created_at' },
    });
  }

  /**
   * Only answers to product questions hold a product id, kept as text. Rows that come without the
   * type of their question are passed over.
   */
  private productsOf(answers: (SurveyAnswer & { survey_question_type_id?: number | null })[]): Promise<Product[]> {
    const ids = answers
      .filter((answer) => answer.survey_question_type_id === SurveyQuestionType.SINGLE_CHOICE_PRODUCT_DROPDOWN)
      .map(({ answer }) => Number(answer) || 0);
    // A single JSON parameter carries any number of ids, which json_each turns into rows. Nothing
    // is asked about status or validity, so that a product no longer sold can still be named.
    return this.products.findLocalP({ sql: 'id IN (SELECT value FROM json_each(?))', values: [JSON.stringify(ids)] });
  }
}
