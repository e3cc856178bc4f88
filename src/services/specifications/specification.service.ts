import { inject, Injectable } from '@angular/core';
import { AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { UtilityService } from '../../core/utility.service';
import { Specification, SpecificationSystemSet } from '../../database/entities/specifications/specification';
import { Attachment } from '../../database/entities/system/attachment';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { User } from '../../database/entities/users/user';
import { isConnectionLost, type RemoteRow } from '../../sync/remote-api.service';
import { and, changedSince, or, rule, type RemoteQuery } from '../../sync/remote-query';
import { isUnknown } from '../../sync/row-markers';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { closingStatuses, SPECIFICATION, waitsForLateChanges } from '../approvals/approvables';
import { partsUnsent } from '../record-parts';
import { StandardListService } from '../system/standard-list.service';
import { listIn } from '../system/text-list';
import { WholeRecordService } from './whole-record.service';

/** Whose specifications are on the device: the user's own, as long as they are open. */
const ownOpen = (user: User) => [rule('owner_id', 'equal', user.id), rule('is_open', 'equal', 1)];

@Injectable({ providedIn: 'root' })
export class SpecificationService extends WholeRecordService<Specification> {
  private readonly appState = inject(AppStateService);
  private readonly standardLists = inject(StandardListService);
  private readonly utility = inject(UtilityService);

  readonly modelType = Specification;
  readonly tableAlias = 'specification';
  readonly modelApiPath = 'specifications';
  readonly modelStorageKey = 'specifications';

  protected override source(user: User): RowSource {
    const closing = closingStatuses(SPECIFICATION, user, this.appState.state.appInfo?.name);
    return {
      ...super.source(user),
      waits: waitsForLateChanges(SPECIFICATION, closing, (row) => partsUnsent('specifications', row)),
    };
  }

  protected override stays(user: User) {
    return ownOpen(user);
  }

  /** Those that were made with the first version of the tool are edited there only. */
  protected override window(since: string, user: User): RemoteQuery {
    const version = or(rule('version', 'equal', SpecificationSystemSet.PS2), rule('version', 'is_null', null));
    return and(...ownOpen(user), changedSince(since), version);
  }

  /** The types travel as a list of texts. What is none would clear them there, so it stays here. */
  protected override toRemote({ type_ids, ...row }: RemoteRow): RemoteRow {
    const types = listIn(type_ids || '[]');
    return Array.isArray(types) ? { ...row, type_ids: types.map(String) } : row;
  }

  /** Gives each specification the names of its types, as `types`, in the words that the caller has for them. */
  async attachSpecificationTypes(
    specifications: Specification[],
    name = ({ value }: StandardListItem) => value,
  ): Promise<Specification[]> {
    const types = await this.standardLists.findLocalStdListP('SelectionSpecificationTypes');
    const names = new Map(types.map((type) => [type.uuid, name(type)]));
    for (const each of specifications) each.types = each.getTypeIds().map((id) => names.get(id) ?? '').join(', '); // prettier-ignore
    return specifications;
  }

  /** The back end's specification. Nothing when it was deleted there: then it goes here as well. */
  async checkForRemoteDeletedSpecification(uuid: string): Promise<RemoteRow | null> {
    const there = await this.api.findIfThere(this.getEndpointUrl(), uuid);
    if (there) return there;
    const details = { section: 'check-for-remote-deleted-data', uuid };
    void this.logger.info('Model was deleted remote, deleting it locally.', details);
    await this.removeHere([uuid]);
    return null;
  }

  /**
   * Asked before a change that needs the back end's newest state. True when the change must not be made; the user has
   * been told why. Where a colleague was faster, his values are stored here then. A specification that was deleted in
   * the CRM is gone here, too, and whoever shows it leaves.
   */
  async checkIfOutdated({ uuid, id, name }: Pick<Specification, 'uuid' | 'id' | 'name'>): Promise<boolean> {
    const refuse = (reason: string) => {
      const key = `specifications.message.info.${reason}`;
      this.utility.presentI18nToast({ key, color: 'critical', parameters: { id, name } });
      return true;
    };
    let there: RemoteRow | null;
    try {
      there = await this.checkForRemoteDeletedSpecification(uuid);
    } catch (error) {
      if (isConnectionLost(error)) return refuse('noConnection');
      await this.utility.handleError(error, 'check-specification', undefined, uuid);
      return true;
    }
    this.utility.endNotices([uuid]);
    const here = await this.findOneLocalP({ uuid });
    if (!there || !here) return refuse('specificationNotFound');
    // While the user's own last change is on its way, a later date there is most likely that change.
    const isNewer = String(there['updated_at'] ?? '') > (here.updated_at ?? '') && !isUnknown(here.synced_at);
    if (!isNewer) return false;
    await storeRows(this.databaseService, { table: this.getTableName() }, [there]);
    this.notifyUpdatedData([{ uuid }]);
    return refuse('outdatedLocalData');
  }

  /** Replaces all that belongs to the specification here by what the back end has, whatever was changed here. */
  async takeOverParts(there: RemoteRow): Promise<void> {
    const uuid = there['uuid'] as string;
    for (const { table, rows } of await this.partsThere([there])) {
      const known = new Set(rows.map((row) => row['uuid']));
      const here = (await this.partsOf([uuid])).filter((part) => part.table === table).map((part) => part.uuid);
      const replaced = here.filter((part) => known.has(part));
      await this.removeHere(here.filter((part) => !known.has(part)), table); // prettier-ignore
      await storeRows(this.databaseService, { table }, rows, { replaced });
      this.viewUpdateService.wrote({ [table]: [] });
    }
    await this.takeOverFiles(uuid);
  }

  /** A file itself never changes: it is there or not. Only what is noted about it, such as its caption, can differ. */
  private async takeOverFiles(uuid: string): Promise<void> {
    const files = this.databaseService.getRepository(Attachment);
    const parts = (await this.partsOf([uuid])).filter(({ table }) => table === 'attachments');
    for (const file of await files.findByKeys(parts.map((part) => part.uuid))) {
      if (!file.needsSync()) continue;
      const key = file.remote_uuid ?? file.uuid;
      const there = file.synced_at ? await this.api.findIfThere(this.api.url('attachments'), key) : null;
      if (!there) await this.removeHere([file.uuid], 'attachments');
      else {
        const { meta, updated_at } = there;
        const synced_at = DateTimeHelper.latest(DateTimeHelper.utcSqlDateTimeString(), updated_at as string);
        await files.save([{ uuid: file.uuid, meta, updated_at, synced_at, deleted_at: null, noRefreshUpdateAt: true }]);
      }
    }
    this.viewUpdateService.wrote({ attachments: [] });
  }

  /** Completed ones leave the device once everything that belongs to them is on the back end. */
  async deleteClosedSpecifications(): Promise<void> {
    const closed = await this.databaseService.rows({
      sql: `SELECT uuid FROM specifications AS t WHERE is_open = 0 AND deleted_at IS NULL AND NOT ${this.hasChanges()}`,
    });
    void this.logger.debug('Deleting closed specifications', { section: 'delete-local', amount: closed.length });
    await this.removeHere(closed.map(([uuid]) => uuid as string));
  }
}
