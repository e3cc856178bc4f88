import { Injectable } from '@angular/core';
import { write } from '../../database/connection';
import { Nen2767ScoreItem } from '../../database/entities/specifications/nen2767-score-item';
import { SpecificationNenScoreCard } from '../../database/entities/specifications/specification-nen-score-card';
import { SpecificationNen2767Score } from '../../database/entities/specifications/specification-nen2767-score';
import { rowJson } from '../../database/row-notes';
import { saveTogether } from '../../database/save-records';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { Read } from '../../sync/model-reading';
import type { ParentRows } from '../../sync/known-parents';
import { and, rule } from '../../sync/remote-query';
import { storeRows } from '../../sync/store-rows';
import { conditionOf, HIGHEST } from './highest-condition';
import { sharedUuid } from './shared-uuid';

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
  async saveWithScore(
    score: Record<string, unknown> & { uuid: string },
    cards: Partial<SpecificationNenScoreCard>[],
  ): Promise<void> {
    const records = cards.map((card) =>
      card.uuid ? card : { ...card, uuid: sharedUuid(score.uuid, card.nen2767_score_item_id!) },
    );
    const [, saved] = await saveTogether(this.databaseService, [
      { type: SpecificationNen2767Score, records: [score] },
      { type: SpecificationNenScoreCard, records },
    ]);
    if (saved.length) this.notifyUpdatedData(saved);
  }

  /**
   * Before a score is sent: another device may have answered other cards, or have made the same ones. What only that one
   * has answered is taken over, and the score tells the highest conditions of both.
   */
  async takeOverAnswers(scoreUuid: string): Promise<void> {
    const query = and(rule('specification_nen2767_score_uuid', 'equal', scoreUuid, 'string'));
    const there = await this.findRemoteP({ query, limit: 1000 });
    const score = await this.databaseService.getRepository(SpecificationNen2767Score).findOne({ uuid: scoreUuid });
    if (!there.length || !score || score.deleted_at) return;
    const here = await this.findLocalP({ specification_nen2767_score_uuid: scoreUuid, deleted_at: null });
    const replaced = here.filter((card) => !card.id && !card.isAnswered).map(({ uuid }) => uuid);
    await this.noteUnanswered('value', 'json_each(?)', JSON.stringify(there.map(({ uuid }) => uuid)));
    await storeRows(this.databaseService, { table: this.getTableName() }, there, { replaced });
    const cards = await this.getSpecificationNenScoreCards(score);
    // What no card tells stays as it is.
    const answered = cards.filter((card) => card.isAnswered).map((card) => card.nen2767_score_item_classification_id);
    const highest = Object.entries(HIGHEST).flatMap(([severity, column]) => {
      const condition = conditionOf(Number(severity), cards, score[column]);
      return answered.includes(Number(severity)) ? [[column, condition]] : [];
    });
    await this.saveWithScore({ uuid: scoreUuid, ...Object.fromEntries(highest) }, []);
    this.notifyUpdatedData([score, ...cards]);
  }

  /** An empty card that never left gives way to the one that another device has made. */
  protected override async merge(read: Read, met?: Set<string>): Promise<void> {
    const sql =
      `DELETE FROM specification_nen_score_cards WHERE id IS NULL AND NOT ${ANSWERED} ` +
      `AND uuid IN (SELECT uuid FROM ${read.rows.table})`;
    await write(this.databaseService, [{ sql }]);
    await this.noteUnanswered('uuid', read.rows.table);
    await super.merge(read, met);
  }

  /**
   * Before cards are merged that another device has made as well: both have begun as an unanswered one, so what either has
   * answered stays. `column` and `source` name those that were read.
   */
  private async noteUnanswered(column: string, source: string, ...values: string[]): Promise<void> {
    const blank = ANSWERS.map((name) => `, '$.${name}', ${name.endsWith('_score') ? 0 : 'NULL'}`).join('');
    const sql =
      'INSERT OR IGNORE INTO row_notes(table_name, uuid, base) ' +
      `SELECT '${this.getTableName()}', t.uuid, json_set(${rowJson(this.getRepository().info, 't')}${blank}) ` +
      `FROM specification_nen_score_cards AS t WHERE t.id IS NULL AND t.synced_at IS NULL ` +
      `AND t.uuid IN (SELECT ${column} FROM ${source})`;
    await write(this.databaseService, [{ sql, values }]);
  }
}

const ANSWERS = ['begin', 'advanced', 'end']
  .flatMap((each) => [`${each}_score`, `${each}_score_key`])
  .concat('comment');

const ANSWERED = `(coalesce(nullif(begin_score, 0), nullif(advanced_score, 0), nullif(end_score, 0), nullif(comment, '')) IS NOT NULL)`;
