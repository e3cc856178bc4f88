import { Injectable } from '@angular/core';
import { Nen2767ScoreItem } from '../../database/entities/specifications/nen2767-score-item';
import { SpecificationNenScoreCard } from '../../database/entities/specifications/specification-nen-score-card';
import { SpecificationNen2767Score } from '../../database/entities/specifications/specification-nen2767-score';
import { saveTogether } from '../../database/save-records';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

const ITEM = joinById('nen2767_score_items', ['nen2767_score_item']);

/** The questions of the condition scores with their answers. */
@Injectable({ providedIn: 'root' })
export class SpecificationNenScoreCardService extends BaseRemoteModelService<SpecificationNenScoreCard> {
  readonly modelType = SpecificationNenScoreCard;
  readonly tableAlias = 'specification_nen_score_card';
  readonly modelApiPath = 'specification-nen-score-cards';
  readonly modelStorageKey = 'specification-nen-score-card';

  protected override parents(): ParentRows {
    return {
      field: 'specification_nen2767_score_uuid',
      type: 'string',
      ids: 'SELECT uuid AS id FROM specification_nen2767_scores WHERE deleted_at IS NULL',
    };
  }

  /**
   * The cards of a score in their order, each with the severity that it asks for. Those of a score that nobody has filled
   * in yet are made from the catalogue and not stored: that is for whoever saves them.
   */
  async getSpecificationNenScoreCards({ uuid, id, base_id }: SpecificationNen2767Score) {
    const rules = [NOT_DELETED, { property: 'specification_nen2767_score_uuid', operator: '=', value: uuid }];
    const stored = await this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'number' } }, ITEM);
    if (stored.length) return stored;
    const items = await this.databaseService.getRepository(Nen2767ScoreItem).findWhere({
      condition: 'AND',
      rules: [NOT_DELETED, { property: 'base_id', operator: '=', value: base_id }],
      orderBy: { sort: 'weight' },
    });
    return items.map(
      (item) =>
        new SpecificationNenScoreCard({
          specification_nen2767_score_uuid: uuid,
          specification_nen2767_score_id: id,
          nen2767_score_item_id: item.id,
          nen2767_score_item_classification_id: item.classification_id,
          number: item.weight,
          description: item.description,
        }),
    );
  }

  /** Stores a score with its cards, or nothing of them. */
  async saveWithScore(score: object, cards: object[]): Promise<void> {
    const [, saved] = await saveTogether(this.databaseService, [
      { type: SpecificationNen2767Score, records: [score] },
      { type: SpecificationNenScoreCard, records: cards },
    ]);
    if (saved.length) this.notifyUpdatedData(saved);
  }
}
