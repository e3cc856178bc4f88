/*
 * Declares the table of relationship types, which requires a name, a country and the texts `from`
 * and `to` in each row.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/** Values of `name` that the app looks for. */
export enum RelationshipTypeName {
  SHIP_TO = 'SH SHIP TO',
}

export const relationshipTypes = syncableTable('relationship_types', {
  name: text().notNull(),
  country_id: integer().notNull(),
  from: text().notNull(),
  to: text().notNull(),
});

export class RelationshipType extends entity(relationshipTypes) {}
