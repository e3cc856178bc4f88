import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const sectionGroups = syncableTable('section_groups', {
  system_set_id: integer(),
  /** "RM" marks the group whose sections are the comments offered for surfaces. */
  code: text(),
  name: text(),
  active: integer().notNull().default(1),
  sort_order: integer(),
  used_for_painting_systems: integer(),
});

export class SectionGroup extends entity(sectionGroups) {}
