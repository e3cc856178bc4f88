import { inject, Injectable } from '@angular/core';
import type { Statement } from '../../database/connection';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationNen2767Score } from '../../database/entities/specifications/specification-nen2767-score';
import { Country } from '../../database/entities/system/standard-list-item';
import type { User } from '../../database/entities/users/user';
import { joinById } from '../../database/where-query';
import type { RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import type { PushResult, RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { HIGHEST } from './highest-condition';
import { LOCAL_SPECIFICATIONS } from './local-specifications';
import { isOnlyHere } from './new-rows';
import { sharedUuid } from './shared-uuid';
import { SpecificationNenScoreCardService } from './specification-nen-score-card.service';
import { UnansweredRows } from './unanswered-rows';
import { WholeRecordService } from './whole-record.service';

/** The name of the base that a score is about, as `base_value` and `base_i18n_key`. */
export const SCORE_JOINS = joinById('std_list_items', ['base']);

/**
 * The score as it is sent, with what both devices have found: the higher conditions, and both conclusions. The next
 * read brings it here.
 */
function joined(here: RemoteRow, there: RemoteRow | undefined): RemoteRow {
  if (!there) return here;
  const highest = Object.values(HIGHEST).map((column) => [
    column,
    Math.max(Number(here[column]), Number(there[column])),
  ]);
  const [before, own] = [there, here].map((row) => (row['conclusion'] as string | null) ?? '');
  // An earlier run of the app may have added it already, without getting an answer.
  const conclusion = before.includes(own) ? before : [before, own].filter(Boolean).join('\n');
  return { ...here, ...Object.fromEntries(highest), conclusion };
}

/** The condition of the building parts after NEN 2767: one score for each base within a specification. */
@Injectable({ providedIn: 'root' })
export class SpecificationNen2767ScoreService extends WholeRecordService<SpecificationNen2767Score> {
  private readonly cards = inject(SpecificationNenScoreCardService);
  private readonly unanswered = new UnansweredRows([...Object.values(HIGHEST), 'conclusion']);

  readonly modelType = SpecificationNen2767Score;
  readonly tableAlias = 'specification_nen2767_score';
  readonly modelApiPath = 'specification-nen2767-scores';
  readonly modelStorageKey = 'specification-nen2767-score';

  protected override parents() {
    return LOCAL_SPECIFICATIONS;
  }

  protected override source(user: User): RowSource {
    return { ...super.source(user), waits: isOnlyHere };
  }

  /** The score follows from its cards, of which another device may have answered others. */
  override async push(uuid: string): Promise<PushResult> {
    await this.cards.takeOverAnswers(uuid);
    return super.push(uuid);
  }

  /** Another device may have made the same score and filled it in. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const update = async (row: RemoteRow): Promise<RemoteRow> => {
      if (row['id']) return rows.update(row);
      const query = and(rule('uuid', 'equal', row['uuid'] as string, 'string'));
      const there = this.unanswered.ofOthers((await this.findRemoteP({ query, limit: 1 }))[0]);
      return this.unanswered.send(joined(row, there), there, rows.update);
    };
    return { ...rows, update };
  }

  /** Writes the id of a new score into its cards, which carry it beside the uuid. */
  protected override afterSending(uuid: string): Statement[] {
    const sql =
      'UPDATE specification_nen_score_cards SET specification_nen2767_score_id = ' +
      '(SELECT id FROM specification_nen2767_scores WHERE uuid = ?1) WHERE specification_nen2767_score_uuid = ?1';
    return [{ sql, values: [uuid] }];
  }

  /** The score that a base still needs; nothing when it has one or nobody scores this specification. */
  async missingScore(specification: Specification, base_id: number | null): Promise<object | null> {
    const user = await this.users.getAuthenticatedUserP();
    if (!specification.hasNen || !base_id || user?.country_id === Country.UNITED_KINGDOM) return null;
    const score = { specification_id: specification.id, base_id };
    if (await this.findOneLocalP({ ...score, deleted_at: null })) return null;
    return { ...score, uuid: sharedUuid(specification.uuid, base_id, 'first') };
  }
}
