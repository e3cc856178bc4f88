/*
 * Declares the unit_types table and its entity class; each column listed here may be null.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';

export const unitTypes = syncableTable('unit_types', {
  country_id: integer(),
  name: text(),
  month: integer(),
  value: integer(),
  visible_for_ids: jsonText(),
});

export class UnitType extends entity(unitTypes) {}
