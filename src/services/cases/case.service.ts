import { inject, Injectable } from '@angular/core';
import { environment } from '../../core/environment';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { Case, CaseInternalStatus } from '../../database/entities/cases/case';
import type { JoinRelation } from '../../database/where-query';
import { isConnectionLost, isRefusal, RemoteApi, type RemoteRow } from '../../sync/remote-api.service';
import { chunks, MAX_ITEMS_PER_RULE } from '../../sync/remote-query';
import { UNKNOWN } from '../../sync/row-markers';
import { storeRows } from '../../sync/store-rows';
import { SynchronizationModalService } from '../../sync/synchronization-modal.service';
import { findSentCase } from './sent-case';

const { OPEN, CLOSED, DISMISSED } = CaseInternalStatus;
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
const RELATIONS = [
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

  readonly modelType = Case;
  readonly tableAlias = 'case_data';

  private readonly url = `${environment.cm.baseUrl}/${environment.cm.prefix}/cases`;

  async synchronizeOneWayP(): Promise<void> {
    await this.receive();
    void this.progress.showStage(this, 'done');
  }

  async synchronizeP(): Promise<void> {
    await this.receive();
    await this.send();
    void this.progress.showStage(this, 'done');
  }

  /** The cases of an account, with everything that they refer to. */
  findLocalAccountCases(accountId: number): Promise<Case[]> {
    return this.findLocalP({ account_id: accountId, deleted_at: null }, RELATIONS);
  }

  /** Whether the case has what it cannot be saved without. */
  validate({ summary, description }: Partial<Case>): boolean {
    return summary != null && description != null;
  }

  /** Takes over the open cases and removes those that were closed. */
  private async receive(): Promise<void> {
    void this.progress.showStage(this, 'fetchRemote');
    const accounts = await this.column('SELECT id FROM accounts WHERE id IS NOT NULL AND deleted_at IS NULL');
    const read: RemoteRow[] = [];
    for (const ids of chunks(accounts, MAX_ITEMS_PER_RULE)) {
      const where = { and: [{ or: ids.map((account_id) => ({ account_id })) }, { or: READ }] };
      read.push(...(await this.api.list(this.url, { filter: JSON.stringify({ where }) })));
    }
    void this.progress.showStage(this, 'updateLocal');
    const known = new Set(await this.column('SELECT uuid FROM cases WHERE id IS NOT NULL'));
    // Before these are stored: a case that is known already is no longer taken for one whose answer was lost.
    const gone = await this.findSentCases(read.filter(({ uuid }) => !known.has(uuid as string)));
    const isOpen = (row: RemoteRow) => row['internal_status_sid'] === OPEN;
    const closed = read.filter((row) => !isOpen(row)).map(({ uuid }) => uuid as string);
    await this.getRepository().remove([...gone, ...closed]);
    await this.store(read.filter(isOpen));
  }

  /** The new cases that did arrive although their answer was lost. */
  private async findSentCases(unknown: RemoteRow[]): Promise<string[]> {
    const found: string[] = [];
    for (const created of await this.findLocalP({ id: null, deleted_at: null, synced_at: UNKNOWN })) {
      const sent = findSentCase(created, unknown);
      if (!sent) continue;
      unknown.splice(unknown.indexOf(sent), 1);
      found.push(created.uuid);
    }
    return found;
  }

  /** Sends the new cases. One that fails does not keep the others here. */
  private async send(): Promise<void> {
    void this.progress.showStage(this, 'updateRemote');
    for (const created of await this.findLocalP({ id: null, deleted_at: null })) {
      try {
        const sent = await this.insert(created);
        // In this order: a case that is missing for a moment comes with the next run, one that stays is sent again.
        await this.getRepository().remove([created.uuid]);
        await this.store([sent]);
      } catch (error) {
        if (isConnectionLost(error) || (error as { status?: number }).status === 401) throw error;
        if (isRefusal(error)) this.progress.addRefusal(this.getTableName());
        void this.logger.error({ section: 'full-sync', uuid: created.uuid, error }, 'A case could not be sent');
      }
    }
  }

  /** Marked before it leaves, so that a lost answer does not make a second case of it. */
  private async insert(created: Case): Promise<RemoteRow> {
    await this.mark(created, UNKNOWN);
    try {
      return await this.api.insert(this.url, Object.fromEntries(SENT.map((name) => [name, created[name]])));
    } catch (error) {
      if (isRefusal(error)) await this.mark(created, null);
      throw error;
    }
  }

  private async store(cases: RemoteRow[]): Promise<void> {
    await storeRows(this.databaseService, { table: this.getTableName() }, cases);
    this.notifyUpdatedData([{}]);
  }

  private async mark({ uuid }: Case, synced_at: string | null): Promise<void> {
    const sql = 'UPDATE cases SET synced_at = ? WHERE uuid = ?';
    await this.databaseService.exclusive(() => this.databaseService.run([{ sql, values: [synced_at, uuid] }]));
  }

  private async column(sql: string): Promise<unknown[]> {
    return (await this.databaseService.rows({ sql })).map(([value]) => value);
  }
}
