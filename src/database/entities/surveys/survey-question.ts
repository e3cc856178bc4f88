import { integer, text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import { entity, jsonText, syncableTable } from '../../entity';

export enum SurveyQuestionType {
  TEXT = 650001,
  BIG_TEXT = 650002,
  NUMBER = 650003,
  QUANTITY = 650004,
  CURRENCY = 650005,
  CHECKBOX = 650006,
  SINGLE_CHOICE_DROPDOWN = 650007,
  MULTIPLE_CHOICE_DROPDOWN = 650008,
  DATE = 650009,
  ATTACHMENT = 650010,
  SINGLE_CHOICE_PRODUCT_DROPDOWN = 650011,
  PERCENTAGE = 650012,
  RADIO = 650013,
  RESTRICTED_NUMBER = 650014,
}

export enum SurveyQuestionRequired {
  REQUIRED = 660001,
  NOT_REQUIRED = 660002,
}

export const surveyQuestions = syncableTable(
  'survey_questions',
  {
    survey_id: integer().notNull(),
    question: text().notNull(),
    question_meta: jsonText().notNull(),
    type_id: integer().notNull(),
    required_id: integer().notNull(),
    survey_section_id: integer(),
    sort_order: integer(),
    pricelist_id: integer(),
    conditional_id: integer(),
  },
  ['survey_id'],
);

/** Settings of a question; which of them are there depends on its type. */
export interface QuestionMeta {
  restriction?: { min?: number; max?: number };
  quantity_unit?: string;
  is_camera_only?: boolean;
  /** Option keys with their labels. */
  dropdown_options?: Record<string, string>;
}

/** One question of a survey. */
export class SurveyQuestion extends entity(surveyQuestions) {
  get question_meta_object(): QuestionMeta {
    return readJson<QuestionMeta>(this.question_meta) ?? {};
  }

  /** One that was withdrawn only shows what was answered. */
  get required(): boolean {
    return this.required_id === SurveyQuestionRequired.REQUIRED && !this.deleted_at;
  }
}
