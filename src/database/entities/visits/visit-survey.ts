import { integer, sqliteTable, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { entity, PlainEntity } from '../../entity';

export const visitSurveys = sqliteTable(
  'visit_surveys',
  {
    id: integer().primaryKey({ autoIncrement: true }),
    visit_id: integer(),
    survey_id: integer(),
  },
  (table) => [uniqueIndex('visit_surveys_pair').on(table.visit_id, table.survey_id)],
);

/** Links a visit to a survey that applies to it; derived on the device and never sent. */
export class VisitSurvey extends entity(visitSurveys, PlainEntity) {
  declare survey_title?: string | null;
  declare survey_uuid?: string | null;
}
