import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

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
export class SurveyAnswer extends entity(surveyAnswers) {
  /** An amount and its currency belong together. Of several photos each counts on its own. */
  static readonly merging: MergeRules = {
    together: [{ choice: ['answer', 'answer_meta'], columns: [] }],
    lists: ['answer'],
  };
}
