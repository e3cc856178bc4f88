import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';

export const surveyAnswers = syncableTable(
  'survey_answers',
  {
    survey_response_uuid: text(),
    survey_question_id: integer(),
    answer: jsonText(),
    answer_meta: jsonText(),
  },
  ['survey_response_uuid'],
);

/** The answer to one question within one response. */
export class SurveyAnswer extends entity(surveyAnswers) {}
