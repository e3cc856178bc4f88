import { inject, Injectable } from '@angular/core';
import { inTime } from '../../core/in-time';
import type { Section } from '../../database/entities/specifications/section';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationSection } from '../../database/entities/specifications/specification-section';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { saysTaken, type RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import { isUnknown } from '../../sync/row-markers';
import type { PushResult, RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { LOCAL_SPECIFICATIONS } from './local-specifications';
import { isOnlyHere } from './new-rows';
import { SectionService } from './section.service';
import { sharedUuid, uuidAfter, uuidsAfter } from './shared-uuid';
import { UnansweredRows } from './unanswered-rows';

const SECTION = joinById('sections', ['section']);

/** Milliseconds for which a save waits for the back end. */
const PATIENCE = 3000;

/** What a chosen section has of the catalogue's, until its author changes it. */
const copied = ({ section_group_id, name, description, sort_order: weight }: Section) => ({
  ...{ section_group_id, name, description, weight },
});

/**
 * One copy with what was written on either device; nothing when both wrote the same text anew, since then neither may
 * go.
 */
function joined(here: RemoteRow, there: RemoteRow | undefined, original: RemoteRow): RemoteRow | undefined {
  if (!there) return here;
  const isOriginal = (row: RemoteRow, column: string) => row[column] === original[column];
  const isWrittenTwice = (column: string) =>
    here[column] !== there[column] && !isOriginal(here, column) && !isOriginal(there, column);
  if (['name', 'description'].some(isWrittenTwice)) return undefined;
  const unchanged = ['name', 'description', 'weight'].filter((column) => isOriginal(here, column));
  return { ...here, ...Object.fromEntries(unchanged.map((column) => [column, there[column]])) };
}

/** The sections chosen for the specifications, with texts of their own. */
@Injectable({ providedIn: 'root' })
export class SpecificationSectionService extends BaseRemoteModelService<SpecificationSection> {
  private readonly catalogue = inject(SectionService);
  /** Uuids of sections that were sent with texts of another device, until these are read. */
  private readonly joined = new Set<string>();
  private readonly unanswered = new UnansweredRows(['name', 'description', 'weight']);

  readonly modelType = SpecificationSection;
  readonly tableAlias = 'specification_section';
  readonly modelApiPath = 'specification-sections';
  readonly modelStorageKey = 'specification-section';

  protected override parents() {
    return LOCAL_SPECIFICATIONS;
  }

  protected override source(): RowSource {
    return { table: this.getTableName(), waits: isOnlyHere };
  }

  /** Adds copies of sections, each the same on every device. One that is there already gets another one. */
  async choose({ id, uuid: parent }: Specification, sections: Section[]): Promise<SpecificationSection[]> {
    const known = new Set((await this.findLocalP({ specification_id: id })).map(({ uuid }) => uuid));
    const copies = sections.map((section) => {
      // Negative, since the building parts of the specification get their uuids from the positive numbers.
      let uuid = sharedUuid(parent, -section.id!);
      while (known.has(uuid)) uuid = uuidAfter(uuid);
      return { uuid, specification_id: id!, section_id: section.id!, ...copied(section) };
    });
    return this.upsertLocalP(copies);
  }

  /** Another device may have chosen the same section, and written into it. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const update = async (row: RemoteRow): Promise<RemoteRow> => {
      if (row['id']) return rows.update(row);
      const first = row['uuid'] as string;
      // Not the uuids of further copies on this device: their user has added these on purpose.
      const own = await this.getRepository().findByKeys(uuidsAfter(first));
      const uuids = [first, ...uuidsAfter(first).filter((uuid) => own.every((copy) => copy.uuid !== uuid))];
      const found = await this.findRemoteP({ query: and(rule('uuid', 'in', uuids, 'string')), limit: uuids.length });
      const section = await this.catalogue.findOneLocalP({ id: row['section_id'] as number });
      const original = section ? copied(this.catalogue.removeSectionNameHyphens(section)) : {};
      let refusal: unknown;
      for (const uuid of [...uuids, crypto.randomUUID()]) {
        const there = this.unanswered.ofOthers(found.find((each) => each['uuid'] === uuid));
        const whole = joined(row, there, original);
        if (!whole) continue;
        try {
          const answer = await this.unanswered.send({ ...whole, uuid }, there, rows.update);
          if (there) this.joined.add(uuid);
          if (uuid !== first) await this.rename(first, uuid, found);
          // The push goes on with the row under its new uuid.
          row['uuid'] = uuid;
          return answer;
        } catch (error) {
          // It was removed on another device.
          if (!saysTaken(error)) throw error;
          refusal ??= error;
        }
      }
      throw refusal;
    };
    return { ...rows, update };
  }

  override async push(uuid: string): Promise<PushResult> {
    const result = await super.push(uuid);
    for (const each of this.joined) {
      this.joined.delete(each);
      await this.readAgain([each]);
    }
    return result;
  }

  /**
   * Gives the row its new uuid, and stores the copy of the other device, which `keepNewRows` has kept out until now.
   */
  private async rename(uuid: string, renewed: string, found: RemoteRow[]): Promise<void> {
    const others = found.filter((row) => row['uuid'] !== renewed);
    const sql = 'UPDATE specification_section SET uuid = ? WHERE uuid = ?';
    await storeRows(this.databaseService, { table: this.getTableName() }, others, {
      before: [{ sql, values: [renewed, uuid] }],
    });
    this.viewUpdateService.renewed(this.getTableName(), { before: uuid, now: renewed });
  }

  /**
   * Brings what others have written into sections, before somebody saves his own texts over it. A back end that does not
   * answer soon is like none: then there is nothing newer.
   */
  async readNewer(uuids: string[]): Promise<void> {
    await inTime(this.takeNewer(uuids), PATIENCE).catch((error: unknown) => {
      const details = { section: 'newer-sections', uuids, error: String(error) };
      void this.logger.info('Sections could not be read before they were saved.', details);
    });
  }

  private async takeNewer(uuids: string[]): Promise<void> {
    // While the user's own last change is on its way, a later date there is most likely that change.
    const known = (await this.getRepository().findByKeys(uuids)).filter((row) => row.id && !isUnknown(row.synced_at));
    if (!known.length) return;
    const query = and(rule('uuid', 'in', known.map(({ uuid }) => uuid), 'string')); // prettier-ignore
    const newer = (await this.findRemoteP({ query, limit: 1000 })).filter((there) => {
      const here = known.find(({ uuid }) => uuid === there['uuid']);
      return here && (here.needsSync() || String(there['updated_at'] ?? '') > here.updated_at!);
    });
    await storeRows(this.databaseService, this.source(), newer);
    if (newer.length) this.notifyUpdatedData(newer as { uuid: string }[]);
  }

  /** Those of a specification, or of one of its groups, by weight. One that the catalogue has deleted is left out. */
  getSelectedSections(of: {
    specificationId: number;
    sectionGroupId?: number | null;
  }): Promise<SpecificationSection[]> {
    const rules = [
      { property: 'specification_id', operator: '=', value: of.specificationId },
      NOT_DELETED,
      { property: 'section.deleted_at', operator: '=', value: null },
      { property: 'section.id', operator: '!=', value: null },
    ];
    if (of.sectionGroupId) rules.push({ property: 'section_group_id', operator: '=', value: of.sectionGroupId });
    return this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'weight' } }, SECTION);
  }
}
