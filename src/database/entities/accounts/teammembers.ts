import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';

export const teammembers = syncableTable(
  'teammembers',
  {
    targetable_id: integer().notNull(),
    targetable_type: text().notNull(),
    teammember_id: integer().notNull(),
    teammember_type: text().notNull(),
    access_id: integer(),
    role_id: integer(),
    role_ids: jsonText(),
  },
  ['targetable_id'],
);

/** Links a record of any model to a member of its team. The type columns hold the back end's model names. */
export class Teammembers extends entity(teammembers) {}
