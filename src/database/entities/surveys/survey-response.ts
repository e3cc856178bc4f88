import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const surveyResponses = syncableTable(
  'survey_responses',
  {
    survey_id: integer(),
    complete: integer(),
    respondable_id: integer(),
    respondable_type: text(),
    campaign_id: integer(),
  },
  ['respondable_id'],
);

/** One filling-in of a survey for a visit (`respondable_…`). */
export class SurveyResponse extends entity(surveyResponses) {}
