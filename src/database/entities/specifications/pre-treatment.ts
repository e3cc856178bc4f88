/*
 * Declares the pre-treatments of the catalogue and their entity class; each column listed here may
 * be null.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const preTreatments = syncableTable('pre_treatments', {
  code: text(),
  name: text(),
  description: text(),
  system_set_id: integer(),
  active: integer(),
  m2_per_liter: integer(),
  number_of_layers: integer(),
});

export class PreTreatment extends entity(preTreatments) {}
