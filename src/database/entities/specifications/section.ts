import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const sections = syncableTable('sections', {
  system_set_id: integer(),
  section_group_id: integer(),
  code: text(),
  name: text(),
  description: text(),
  /** A section that is offered together with this one. */
  related_id: integer(),
  sort_order: integer(),
  active: integer().notNull().default(1),
});

export class Section extends entity(sections) {}
