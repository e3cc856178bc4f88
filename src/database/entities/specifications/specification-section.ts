import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export const specificationSection = syncableTable(
  'specification_section',
  {
    specification_id: integer().notNull(),
    section_id: integer().notNull(),
    section_group_id: integer(),
    name: text(),
    description: text(),
    weight: integer(),
  },
  ['specification_id'],
);

/** A section of the catalogue, chosen for a specification, with texts of its own that start as copies. */
export class SpecificationSection extends entity(specificationSection) {
  static readonly merging: MergeRules = { texts: ['description'] };

  /** Of the catalogue's section: there only when a read joined it. */
  declare section_code?: string | null;
}
