import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/** Values of `classification_id`. */
export enum Nen2767DefectSeverity {
  MINOR = 2400001,
  MAJOR = 2400002,
  SERIOUS = 2400003,
}

export const nen2767ScoreItems = syncableTable('nen2767_score_items', {
  classification_id: integer().notNull(),
  base_id: integer().notNull(),
  description: text().notNull(),
  weight: integer().notNull(),
});

/** A question that the catalogue asks about the condition of a building-part base. */
export class Nen2767ScoreItem extends entity(nen2767ScoreItems) {}
