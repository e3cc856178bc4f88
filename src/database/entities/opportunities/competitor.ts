/*
 * Defines the table of competitors, in which every column declared here is required, including the
 * JSON text in `visible_for_ids`.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';

export const competitors = syncableTable('competitors', {
  name: text().notNull(),
  status_id: integer().notNull(),
  country_id: integer().notNull(),
  visible_for_ids: jsonText().notNull(),
  business_area_id: integer().notNull(),
});

export class Competitor extends entity(competitors) {}
