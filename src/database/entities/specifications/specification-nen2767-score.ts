import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const specificationNen2767Scores = syncableTable(
  'specification_nen2767_scores',
  {
    specification_id: integer().notNull(),
    base_id: integer().notNull(),
    minor: integer().default(0),
    serious: integer().default(0),
    major: integer().default(0),
    conclusion: text(),
  },
  ['specification_id'],
);

/** The condition of one building-part base within a specification: the highest score of each severity. */
export class SpecificationNen2767Score extends entity(specificationNen2767Scores) {
  /** The name of the base: there only when a read joined it. */
  declare base_value?: string | null;
  declare base_i18n_key?: string | null;
}
