import { inject, Injectable } from '@angular/core';
import { address } from '../../core/address';
import { environment } from '../../core/environment';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { write } from '../../database/connection';
import { Case, CaseInternalStatus } from '../../database/entities/cases/case';
import { liveIds } from '../../database/sql';
import type { Condition, JoinRelation, WhereObject } from '../../database/where-query';
import { noteRefusal, sendChanges } from '../../sync/part-failures';
import { PersistentReads } from '../../sync/persistent-reads.service';
import { isRefusal, RemoteApi, type RemoteRow } from '../../sync/remote-api.service';
import { chunks, MAX_ITEMS_PER_RULE } from '../../sync/remote-query';
import { UNKNOWN } from '../../sync/row-markers';
import type { PushResult } from '../../sync/row-push';
import { storeRows } from '../../sync/store-rows';
import { SynchronizationModalService } from '../../sync/synchronization-modal.service';
import { findSentCase } from './sent-case';

const { OPEN, CLOSED, DISMISSED } = CaseInternalStatus;
const isOpen = (row: RemoteRow) => row['internal_status_sid'] === OPEN;
const READ = [OPEN, CLOSED, DISMISSED].map((internal_status_sid) => ({ internal_status_sid }));

/** What a new case is sent with; everything else the back end gives it. */
const SENT = [
  'description',
  'summary',
  'reporter_uuid',
  'account_id',
  'source_sid',
  'contact_id',
  'address_id',
  'symptom_level_1_sid',
  'symptom_level_2_sid',
  'symptom_level_3_sid',
  'marketing_sales_unit_sid',
  'business_unit_sid',
  'business_area_sid',
] as const;

const joined = (table: string, alias: string, joinProperty: string, property = 'uuid'): JoinRelation => ({
  table,
  alias,
  property,
  joinProperty,
});

/** Everything that a case refers to. */
export const CASE_RELATIONS = [
  joined('accounts', 'account', 'account_id', 'id'),
  joined('std_list_items', 'internal_status', 'internal_status_sid'),
  joined('std_list_items', 'customer_status', 'customer_status_sid'),
  joined('users', 'assigned_user', 'assigned_user_uuid'),
  joined('contacts', 'contact', 'contact_id', 'id'),
  joined('addresses', 'address', 'address_id', 'id'),
  joined('std_list_items', 'source', 'source_sid'),
  joined('users', 'created_by', 'created_by'),
  joined('users', 'owner', 'owner_uuid'),
  joined('users', 'reporter', 'reporter_uuid'),
  joined('std_list_items', 'symptom_level_1', 'symptom_level_1_sid'),
  joined('std_list_items', 'symptom_level_2', 'symptom_level_2_sid'),
  joined('std_list_items', 'symptom_level_3', 'symptom_level_3_sid'),
];

/**
 * The issues of customers. They live on a back end of their own, which lists and creates cases and knows no changes: so
 * all open ones are read at each run, and a new case is replaced by the one that the back end makes of it.
 */
@Injectable({ providedIn: 'root' })
export class CaseService extends BaseLocalModelService<Case> {
  private readonly api = inject(RemoteApi);
  private readonly progress = inject(SynchronizationModalService);
  private readonly reads = inject(PersistentReads);

  readonly modelType = Case;
  readonly tableAlias = 'case_data';

  /** The uuids of new cases, each with the one that the back end gave the case. */
  private readonly replaced = new Map<string, string>();
  private readonly url = address(environment.cm.baseUrl, environment.cm.prefix, 'cases');

  async synchronizeOneWayP(): Promise<void> {
    await this.receive();
    void this.progress.showStage(this, 'done');
  }

  async synchronizeP(): Promise<void> {
    await this.receive();
    void this.progress.showStage(this, 'updateRemote');
    await sendChanges(this, this.progress, this.logger);
    void this.progress.showStage(this, 'done');
  }

  /** The cases of an account, with everything that they refer to. */
  findLocalAccountCases(accountId: number): Promise<Case[]> {
    return this.findLocalP({ account_id: accountId, deleted_at: null }, CASE_RELATIONS);
  }

  /** Sends a new case. One whose answer was lost may be there already and is looked for first. */
  async push(uuid: string): Promise<PushResult> {
    const created = await this.getRepository().findOne({ uuid, id: null, deleted_at: null });
    if (!created) return 'nothing to send';
    const sent = (created.synced_at === UNKNOWN && (await this.findSent(created))) || (await this.insert(created));
    // Removed first, then stored anew: should the app end in between, the case comes back with the next run. In the
    // other order it would be sent a second time.
    await this.replace(new Map([[uuid, sent]]));
    await this.store([sent].filter(isOpen));
    return 'sent';
  }

  /** The new cases. */
  async unsentUuids(): Promise<string[]> {
    return (await this.column('SELECT uuid FROM cases WHERE id IS NULL AND deleted_at IS NULL')) as string[];
  }

  /** Who has a new case open goes on seeing it when the back end has given it another uuid. */
  override findOneLocalP(
    where: WhereObject | Condition = { deleted_at: null },
    relations: JoinRelation[] = [],
  ): Promise<Case | null> {
    const uuid = this.replaced.get(Reflect.get(where, 'uuid') as string);
    return super.findOneLocalP(uuid ? { ...where, uuid } : where, relations);
  }

  /** Takes over the open cases and removes those that were closed. */
  private async receive(): Promise<void> {
    void this.progress.showStage(this, 'fetchRemote');
    const accounts = await this.column(liveIds('accounts'));
    const read = await this.read(accounts);
    void this.progress.showStage(this, 'updateLocal');
    // Before the cases are stored: after that they are all known here, and none would be taken for one whose answer was
    // lost.
    await this.replace(await this.findSentCases(await this.unknownOf(read)));
    await this.getRepository().remove(read.filter((row) => !isOpen(row)).map(({ uuid }) => uuid as string));
    await this.store(read.filter(isOpen));
  }

  private async read(accounts: unknown[]): Promise<RemoteRow[]> {
    const read: RemoteRow[] = [];
    for (const ids of chunks(accounts, MAX_ITEMS_PER_RULE)) {
      const where = { and: [{ or: ids.map((account_id) => ({ account_id })) }, { or: READ }] };
      const ask = () => this.api.listOrSilence(this.url, { filter: JSON.stringify({ where }) });
      read.push(...(await this.reads.read(this.url, ask)));
    }
    return read;
  }

  private async unknownOf(read: RemoteRow[]): Promise<RemoteRow[]> {
    const known = new Set(await this.column('SELECT uuid FROM cases WHERE id IS NOT NULL'));
    return read.filter(({ uuid }) => !known.has(uuid));
  }

  private async findSent(created: Case): Promise<RemoteRow | undefined> {
    return findSentCase(created, await this.unknownOf(await this.read([created.account_id])));
  }

  /** The new cases that did arrive although their answer was lost. */
  private async findSentCases(unknown: RemoteRow[]): Promise<Map<string, RemoteRow>> {
    const found = new Map<string, RemoteRow>();
    for (const created of await this.findLocalP({ id: null, deleted_at: null, synced_at: UNKNOWN })) {
      const sent = findSentCase(created, unknown);
      if (!sent) continue;
      unknown.splice(unknown.indexOf(sent), 1);
      found.set(created.uuid, sent);
    }
    return found;
  }

  /** Removes new cases, each of which the back end has as another one. */
  private async replace(sent: Map<string, RemoteRow>): Promise<void> {
    for (const [uuid, row] of sent) this.replaced.set(uuid, row['uuid'] as string);
    await this.getRepository().remove([...sent.keys()]);
  }

  /** Marked before it leaves, so that a lost answer does not make a second case of it. */
  private async insert(created: Case): Promise<RemoteRow> {
    await this.mark(created, UNKNOWN);
    try {
      return await this.api.insert(this.url, Object.fromEntries(SENT.map((name) => [name, created[name]])));
    } catch (error) {
      if (isRefusal(error)) {
        noteRefusal(error, [this.getTableName()]);
        await this.mark(created, null);
      }
      throw error;
    }
  }

  private async store(cases: RemoteRow[]): Promise<void> {
    await storeRows(this.databaseService, { table: this.getTableName() }, cases);
    this.notifyUpdatedData([{}]);
  }

  private async mark({ uuid }: Case, synced_at: string | null): Promise<void> {
    const sql = 'UPDATE cases SET synced_at = ? WHERE uuid = ?';
    await write(this.databaseService, [{ sql, values: [synced_at, uuid] }]);
  }

  private async column(sql: string): Promise<unknown[]> {
    return (await this.databaseService.rows({ sql })).map(([value]) => value);
  }
}
