import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';
import type { Nen2767DefectSeverity } from './nen2767-score-item';

export const specificationNenScoreCards = syncableTable(
  'specification_nen_score_cards',
  {
    specification_nen2767_score_id: integer(),
    specification_nen2767_score_uuid: text(),
    nen2767_score_item_id: integer().notNull(),
    number: integer(),
    description: text(),
    begin_score: integer().default(0),
    advanced_score: integer().default(0),
    end_score: integer().default(0),
    comment: text(),
    /** Translation keys of the chosen options. */
    begin_score_key: text(),
    advanced_score_key: text(),
    end_score_key: text(),
  },
  ['specification_nen2767_score_uuid'],
);

/** One question of a condition score, made from a score item. */
export class SpecificationNenScoreCard extends entity(specificationNenScoreCards) {
  static readonly merging: MergeRules = {
    together: ['begin', 'advanced', 'end'].map((each) => ({
      choice: [`${each}_score`, `${each}_score_key`],
      columns: [],
    })),
  };

  /** The severity that the question is about: there only when a read joined the item. */
  declare nen2767_score_item_classification_id?: Nen2767DefectSeverity | null;

  get isAnswered(): boolean {
    return !!(this.begin_score || this.advanced_score || this.end_score || this.comment);
  }

  /** An empty card counts as older than any other: another device may have made the same one and filled it in. */
  override onInsert(): void {
    super.onInsert();
    if (!this.synced_at && !this.isAnswered) this.updated_at = null;
  }
}
