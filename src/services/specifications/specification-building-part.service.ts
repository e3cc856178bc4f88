import { inject, Injectable } from '@angular/core';
import { columnValues, WriteLock, type Statement } from '../../database/connection';
import type { BuildingPart } from '../../database/entities/specifications/building-part';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationBuildingPart } from '../../database/entities/specifications/specification-building-part';
import { SpecificationNen2767Score } from '../../database/entities/specifications/specification-nen2767-score';
import { SpecificationSurface } from '../../database/entities/specifications/specification-surface';
import { saveTogether, saveWorkedOut } from '../../database/save-records';
import { joinById, NOT_DELETED, type WhereObject, type WhereRule } from '../../database/where-query';
import type { Read } from '../../sync/model-reading';
import { and, rule } from '../../sync/remote-query';
import { unsent } from '../../sync/row-markers';
import type { RemoteRows } from '../../sync/row-push';
import { somePart, wholeUnsent } from '../record-parts';
import { LOCAL_SPECIFICATIONS } from './local-specifications';
import { underFreeUuid } from './new-rows';
import { rowToTakeBack } from './row-to-take-back';
import { freeUuid, sharedUuid, uuidsAfter } from './shared-uuid';
import { SpecificationNen2767ScoreService } from './specification-nen2767-score.service';
import { WholeRecordService } from './whole-record.service';

const CHOSEN_TWICE =
  'EXISTS (SELECT 1 FROM specification_building_part AS other WHERE other.uuid <> t.uuid AND other.deleted_at IS NULL ' +
  'AND (other.specification_id, other.building_part_id) = (t.specification_id, t.building_part_id))';

const PARTS_EDITED = somePart(
  'specification_building_part',
  't',
  (_, part) => `(${unsent(part)} AND ${part}.deleted_at IS NULL)`,
);

const BUILDING_PART = joinById('building_parts', ['building_part']);

/** The building parts chosen for the specifications. Their surfaces go with them. */
@Injectable({ providedIn: 'root' })
export class SpecificationBuildingPartService extends WholeRecordService<SpecificationBuildingPart> {
  private readonly scores = inject(SpecificationNen2767ScoreService);
  /** Looking for a part and choosing it are two steps: two taps at once would choose it twice. */
  private readonly choosing = new WriteLock();
  /** The uuids of parts that another device has removed, each with that of its next choice. */
  private readonly madeAgain = new Map<string, string>();

  readonly modelType = SpecificationBuildingPart;
  readonly tableAlias = 'specification_building_part';
  readonly modelApiPath = 'specification-building-parts';
  readonly modelStorageKey = 'specification-building-part';

  protected override parents() {
    return LOCAL_SPECIFICATIONS;
  }

  /** With the surfaces that have changes here, since they are lost with it. */
  protected override nameHere(): string {
    const surfaces =
      "SELECT group_concat(surface.name, ', ') FROM specification_surfaces AS surface " +
      `WHERE surface.specification_building_part_uuid = t.uuid AND surface.deleted_at IS NULL AND ${wholeUnsent('specification_surfaces', 'surface')}`;
    return `(SELECT name || ifnull(' (' || (${surfaces}) || ')', '') FROM building_parts WHERE id = t.building_part_id)`;
  }

  /** The chosen parts with their names from the catalogue (`building_part_name`), in its order. */
  getSpecificationBuildingParts(specificationId: number): Promise<SpecificationBuildingPart[]> {
    return this.chosen({ property: 'specification_id', operator: '=', value: specificationId });
  }

  async getSpecificationBuildingPartByUuid(uuid: string): Promise<SpecificationBuildingPart | null> {
    const value = await this.currentUuid(uuid);
    return (await this.chosen({ property: 'uuid', operator: '=', value }))[0] ?? null;
  }

  /**
   * Chooses a building part, and for a specification after NEN 2767 lets its base be scored. One that was removed comes
   * back as the row it was, as long as that is here.
   */
  selectBuildingPart(specification: Specification, part: BuildingPart): Promise<SpecificationBuildingPart> {
    return this.choosing.run(async () => {
      const { id: specification_id, owner_id } = specification;
      const link = { specification_id, building_part_id: part.id };
      const rows = await this.findLocalP(link);
      const known = rowToTakeBack(rows);
      const uuid = known?.uuid ?? freeUuid(sharedUuid(specification.uuid, part.id!), rows);
      // From now on it leads to this choice.
      this.madeAgain.delete(uuid);
      const row = known ? { uuid, deleted_at: null } : { uuid, ...link, owner_id, created_by_id: owner_id };
      const score = await this.scores.missingScore(specification, part.base_id);
      const [[chosen], scores] = await saveTogether(this.databaseService, [
        { type: SpecificationBuildingPart, records: [row] },
        { type: SpecificationNen2767Score, records: score ? [score] : [] },
      ]);
      this.notifyUpdatedData([chosen]);
      if (scores.length) this.scores.notifyUpdatedData(scores);
      return chosen as SpecificationBuildingPart;
    });
  }

  /** Makes the scores that the bases of the chosen parts lack, as where a specification is to be scored only now. */
  async addMissingScores(specification: Specification): Promise<SpecificationNen2767Score[]> {
    const parts = await this.getSpecificationBuildingParts(specification.id!);
    const bases = new Set(parts.map(({ building_part_base_id: base }) => base ?? null));
    const missing = await Promise.all([...bases].map((base) => this.scores.missingScore(specification, base)));
    return this.scores.upsertLocalP(missing.filter((score) => score !== null));
  }

  protected override remoteRows(): RemoteRows {
    return underFreeUuid(super.remoteRows(), (uuid, renewed) => this.rename(uuid, renewed));
  }

  /** The uuid of a row now: it may have got another one since a screen was opened for it. */
  async currentUuid(uuid: string): Promise<string> {
    const next = this.madeAgain.get(uuid);
    if (next) return this.currentUuid(next);
    const uuids = [uuid, ...uuidsAfter(uuid)];
    const rows = await this.getRepository().findByKeys(uuids);
    return uuids.find((each) => rows.some((row) => row.uuid === each)) ?? uuid;
  }

  /** A part that another device has removed and chosen again is here twice as soon as it was read. */
  protected override async merge(read: Read, met?: Set<string>): Promise<void> {
    await super.merge(read, met);
    await this.giveUpDeleted(CHOSEN_TWICE);
  }

  protected override async tellLoss(uuid: string): Promise<void> {
    if (!(await this.replaceByNew(uuid))) await super.tellLoss(uuid);
  }

  protected override async replaceByNew(uuid: string): Promise<boolean> {
    const { specification_id, building_part_id } = (await this.findOneLocalP({ uuid }))!;
    const choice = Object.entries({ specification_id, building_part_id });
    const query = and(...choice.map(([column, value]) => rule(column, 'equal', value!)));
    const [again] = await this.findRemoteP({ query, limit: 1 });
    if (!again) return false;
    const now = again['uuid'] as string;
    await this.readAgain([now]);
    this.madeAgain.set(uuid, now);
    await this.moveSurfaces({ specification_building_part_uuid: uuid, id: null }, now);
    this.viewUpdateService.renewed(this.getTableName(), { before: uuid, now });
    // Its older surfaces were deleted there together with it, and what was changed of them here is lost.
    const sql = `SELECT uuid FROM specification_building_part AS t WHERE uuid = ? AND ${PARTS_EDITED}`;
    if ((await columnValues(this.databaseService, { sql, values: [uuid] })).length) await super.tellLoss(uuid);
    await this.removeHere([uuid]);
    return true;
  }

  private async rename(uuid: string, renewed: string): Promise<void> {
    await this.moveSurfaces({ specification_building_part_uuid: uuid }, renewed, [
      { sql: 'UPDATE OR REPLACE specification_building_part SET uuid = ? WHERE uuid = ?', values: [renewed, uuid] },
    ]);
    this.viewUpdateService.renewed(this.getTableName(), { before: uuid, now: renewed });
  }

  private async moveSurfaces(which: WhereObject, part: string, statements: Statement[] = []): Promise<void> {
    const surfaces = this.databaseService.getRepository(SpecificationSurface);
    await saveWorkedOut(this.databaseService, async () => {
      const moved = await surfaces.find(which);
      const records = moved.map(({ uuid }) => ({ uuid, specification_building_part_uuid: part }));
      return { statements, tables: [{ type: SpecificationSurface, records }] };
    });
    this.viewUpdateService.wrote({ specification_surfaces: [] });
  }

  /** Also one that the catalogue does not have, since its surfaces would be hidden with it. */
  private async chosen(rule: WhereRule): Promise<SpecificationBuildingPart[]> {
    const orderBy = { sort: 'building_part.weight', nulls: 'LAST' } as const;
    const parts = await this.findLocalWhereP({ condition: 'AND', rules: [rule, NOT_DELETED], orderBy }, BUILDING_PART);
    return parts.map((part) => Object.assign(part, { building_part_name: part.building_part_name ?? '–' }));
  }
}
