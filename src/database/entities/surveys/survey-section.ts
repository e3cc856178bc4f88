/*
 * Declares the sections of a survey, linked by survey_id and placed by sort_order.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const surveySections = syncableTable('survey_sections', {
  name: text(),
  survey_id: integer(),
  sort_order: integer(),
});

/** A titled group of questions. */
export class SurveySection extends entity(surveySections) {}
