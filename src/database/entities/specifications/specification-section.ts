import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const specificationSection = syncableTable('specification_section', {
  specification_id: integer().notNull(),
  section_id: integer().notNull(),
  section_group_id: integer(),
  name: text(),
  description: text(),
  weight: integer(),
});

/** A section of the catalogue, chosen for a specification, with texts of its own that start as copies. */
export class SpecificationSection extends entity(specificationSection) {}
