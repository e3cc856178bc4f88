/*
 * Makes test photos for a running app: for each attachment type among the given services it looks
 * for a record to attach to, writes a small file and stores a row through the service of that
 * type. The type picks the lookup, and the lookup's table must be among the caller's tables. The
 * returned edits name the new rows with the values a check can compare.
 */
import { DatabaseService } from '../src/database/database.service';
import { SurveyQuestionType } from '../src/database/entities/surveys/survey-question';
import { AttachmentType, SpecificationAttachmentType } from '../src/database/entities/system/attachment';
import { MODEL_SERVICES, ModelServices, type ServiceName } from '../src/services/model-services';
import { Files } from '../src/platform/files';
import { SurveyAnswerService } from '../src/services/surveys/survey-answer.service';
import type { AttachmentService } from '../src/sync/attachments/attachment.service';
import type { RunningApp } from './running-app';
import type { Edit } from './user-edits';

/** What a photo belongs to. */
interface Photographed {
  related_model_uuid: string;
  survey_uuid?: string;
}

/** Finds a record for a photo of each type, in the table that the photo comes with. */
const RECORDS: Record<number, { table: string; find(app: RunningApp): Promise<Photographed | undefined> }> = {
  [AttachmentType.ACCOUNT_PRODUCT_CLUSTER]: ofFirst('account_product_cluster'),
  [AttachmentType.PHOTO]: {
    table: 'visits',
    // Only a visit with a plan qualifies; if there is none, the type gets no photo.
    find: (app) => firstOf(app, 'SELECT uuid FROM visits WHERE visit_plan_id IS NOT NULL'),
  },
  [AttachmentType.OTHER]: { table: 'survey_answers', find: answerWithPhoto },
  [SpecificationAttachmentType.SPECIFICATION_PHOTO]: ofFirst('specifications'),
  [SpecificationAttachmentType.SPECIFICATION_CUSTOMER_LOGO]: ofFirst('specifications'),
  [SpecificationAttachmentType.SPECIFICATION_SURFACE_PHOTO]: ofFirst('specification_surfaces'),
};

/**
 * The table name goes straight into the SQL text, so pass only fixed names, as RECORDS does.
 */
function ofFirst(table: string) {
  return { table, find: (app: RunningApp) => firstOf(app, `SELECT uuid FROM ${table} WHERE id IS NOT NULL`) };
}

/** Takes a photo of every type that some services synchronise, as far as it belongs to records of these tables. */
export async function takePhotos(app: RunningApp, services: ServiceName[], tables: string[]): Promise<Edit[]> {
  const edits = new Map<number, Edit>();
  // Two services can share a type; the map keyed by type then keeps the first photo and skips the
  // second service.
  for (const name of services.filter((each) => MODEL_SERVICES[each].table === 'attachments')) {
    const service = (await app.get(ModelServices).find(name)) as unknown as AttachmentService;
    if (!service.attachmentType || edits.has(service.attachmentType)) continue;
    const type_id = service.attachmentType;
    // A type without an entry in RECORDS throws here, so a new attachment type needs one.
    const { table, find } = RECORDS[type_id];
    // The table is checked before the lookup runs, because the lookup for survey answers also
    // writes a row.
    const photographed = tables.includes(table) ? await find(app) : undefined;
    if (!photographed) continue;
    const uuid = crypto.randomUUID();
    const file_path = `${uuid}.jpg`;
    // The file comes first, so the row never names a file that is not there yet.
    await app.get(Files).writeText(file_path, 'A photo');
    const values = { type_id, meta: '[{"caption":"ő"}]' };
    await service.upsertLocalP({ uuid, file_path, ...photographed, ...values });
    edits.set(type_id, { table: 'attachments', uuid, values, isNew: true });
  }
  return [...edits.values()];
}

async function firstOf(app: RunningApp, sql: string): Promise<Photographed | undefined> {
  const [row] = await app.get(DatabaseService).rows({ sql: `${sql} LIMIT 1` });
  // Rows come as arrays in the order of the selected columns; with no row, undefined passes
  // through.
  return row && { related_model_uuid: row[0] as string };
}

/**
 * Unlike the other lookups this one writes: it takes a response whose survey has an attachment
 * question, stores an answer to that question as the current user, and returns the answer's uuid
 * along with the survey's.
 */
async function answerWithPhoto(app: RunningApp): Promise<Photographed | undefined> {
  const sql =
    'SELECT survey.uuid, response.uuid, question.id FROM survey_responses AS response ' +
    'JOIN surveys AS survey ON survey.id = response.survey_id ' +
    'JOIN survey_questions AS question ON question.survey_id = survey.id AND question.type_id = ? LIMIT 1';
  const [row] = await app.get(DatabaseService).rows({ sql, values: [SurveyQuestionType.ATTACHMENT] });
  if (!row) return undefined;
  const [survey_uuid, survey_response_uuid, survey_question_id] = row as [string, string, number];
  const given = { owner_id: app.user.id, survey_response_uuid, survey_question_id };
  const [answer] = await app.get(SurveyAnswerService).upsertLocal([given]);
  return { related_model_uuid: answer.uuid, survey_uuid };
}
