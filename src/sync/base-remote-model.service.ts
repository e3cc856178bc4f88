import { inject } from '@angular/core';
import type { Address } from '../core/address';
import { clock } from '../core/clock';
import { DateTimeHelper } from '../core/date-time-helper';
import { BaseLocalModelService } from '../database/base-local-model.service';
import { columnValues, write, type Statement } from '../database/connection';
import type { User } from '../database/entities/users/user';
import type { SyncableEntity } from '../database/entity';
import { quoted } from '../database/table-info';
import type { UuidsMap } from '../database/view-update.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { hiding } from './hidden-rows';
import { queriesByParent, type ParentRows } from './known-parents';
import { LostEdits } from './lost-edits.service';
import type { Overruled } from './merge-unsent';
import { endsSending, noteRefusal, sendChanges } from './part-failures';
import { isRefusal, RemoteApi, type RemoteRow } from './remote-api.service';
import {
  and,
  changedSince,
  chunks,
  MAX_ITEMS_PER_RULE,
  rule,
  splitLongLists,
  type RemoteFindParams,
  type RemoteQuery,
  type RemoteRule,
} from './remote-query';
import { readPages, type ReadTime } from './remote-read';
import { mayBeSent, unsent } from './row-markers';
import { pushRow, type Companion, type PushResult, type RemoteRows } from './row-push';
import { tablesOf, type RowSource } from './row-source';
import { StagedRows, type PageInfo } from './staged-rows';
import { storeRows } from './store-rows';
import { SyncDates } from './sync-dates.service';
import { SynchronizationModalService } from './synchronization-modal.service';

/** Screens are told which rows were read as long as they are few, else only the table. */
const TOLD_ROWS = 200;
/** Milliseconds in which a whole cascade leaves after its rows were read together. */
const STAYS_MERGED = 30_000;

export const NAME_OF_ACCOUNT = '(SELECT name FROM accounts WHERE id = t.account_id)';

type Parents = ParentRows | ParentRows[] | undefined;

/** A finished read whose rows wait to be merged. */
export interface Read extends ReadTime {
  rows: StagedRows;
  /** For a model that is read by its parents: notes for which of them that was done. */
  rememberParents?: () => Promise<void>;
}

/**
 * Base of the service of a table that is synchronised. A subclass says where and what to read; reading, comparing and
 * sending are the same for all. Each kind of synchronisation consists of the same two steps: to store what was read, and
 * to send one row.
 */
export abstract class BaseRemoteModelService<Entity extends SyncableEntity> extends BaseLocalModelService<Entity> {
  protected readonly api = inject(RemoteApi);
  protected readonly dates = inject(SyncDates);
  private readonly lostEdits = inject(LostEdits);
  /** When rows were read and merged last, to be sent right after it. */
  private readonly merged = new Map<string, number>();
  protected readonly progress = inject(SynchronizationModalService);
  protected readonly users = inject(AuthenticatedUserService);

  /** Path of the resource; that of one row is the path, a slash and its uuid. */
  abstract readonly modelApiPath: string;
  /** Names the model in its synchronisation dates. */
  abstract readonly modelStorageKey: string;
  /** Path of list reads. */
  readonly readPath?: string;
  readonly apiIncludes: string[] = [];
  readonly appends?: string[];
  /** What list reads ask for where the rows alone are not enough, such as ids of related ones. */
  readonly fields?: string[];
  /** Rows of a page; without it the back end's own size applies. */
  readonly limit?: number;
  /** Seconds for which a one-way synchronisation is not repeated. */
  readonly minTimeBetweenSync: number = 0;
  /** Columns that are taken over from the back end's answer to a change. */
  readonly idFields: string[] = ['id'];
  /**
   * Rules that a row on the back end has to fulfil to stay on this device. One that does not is removed here like a
   * deleted one.
   */
  protected stays(_user: User): RemoteRule[] {
    return [];
  }

  /**
   * Whether other records name the rows, as orders name their account. One that is gone there then only counts as deleted
   * here, or these would lose its name.
   */
  protected readonly isNamedElsewhere: boolean = false;

  /** Which rows are read: by default those created or changed since the date. */
  protected window(since: string, _user: User): RemoteQuery | undefined | Promise<RemoteQuery | undefined> {
    return changedSince(since);
  }

  /**
   * For a model of which only the rows that belong to known records are read: which records these are, such as the
   * accounts here for contacts. They may be of several tables.
   */
  protected parents(_user: User): Parents | Promise<Parents> {
    return undefined;
  }

  /** How the rows of an answer become rows here. */
  protected source(_user: User): RowSource {
    return { table: this.getTableName() };
  }

  /** The row as the back end takes it. */
  protected toRemote(row: RemoteRow): RemoteRow {
    return row;
  }

  /** How a row is changed, deleted and looked for on the back end. */
  protected remoteRows(): RemoteRows {
    const url = this.getEndpointUrl();
    return {
      update: (row) => this.api.update(url, row['uuid'] as string, this.toRemote(row)),
      delete: (row) => this.api.delete(url, row['uuid'] as string),
      exists: (row) => this.api.exists(url, row['uuid'] as string),
    };
  }

  /** The row of another table that each row travels with. */
  protected companion(): Companion | undefined {
    return undefined;
  }

  /** What follows for other tables once a row was sent, written together with its ids. */
  protected afterSending(_uuid: string): Statement[] {
    return [];
  }

  /** Whether row `t` has something to send, itself or in the rows that belong to it: fixed SQL. */
  protected hasChanges(): string {
    return unsent('t');
  }

  /** Whether row `t` has something that keeps it here although the back end no longer has it: fixed SQL. */
  protected outlives(): string {
    return this.hasChanges();
  }

  /** Whether something was added to row `t` that would stay there without it: fixed SQL. */
  protected hasNewParts(): string {
    return 'false';
  }

  /** Which rows `t` are this service's, in a table that several share: fixed SQL. */
  protected ownRows(): string {
    return 'true';
  }

  /** What its user calls record `t`: fixed SQL. */
  protected nameHere(): string {
    const { places } = this.getRepository().info;
    if (places.has('name')) return 't.name';
    return places.has('account_id') ? NAME_OF_ACCOUNT : 'NULL';
  }

  /** The tables into which a read of this model puts rows. */
  async filledTables(): Promise<string[]> {
    const user = await this.users.getAuthenticatedUserP();
    return user ? tablesOf(this.source(user)) : [];
  }

  getMobileApiPath(): string {
    return this.readPath ?? this.modelApiPath;
  }

  getEndpointUrl(): Address {
    return this.api.url(this.modelApiPath);
  }

  /** Reads what changed there, stores it, and sends what changed here. */
  async synchronizeP(): Promise<void> {
    await this.receive(await this.dates.start(this.modelStorageKey), async ({ start, whole }) => {
      await this.pushAll();
      if (whole && start) await this.dates.writePush(this.modelStorageKey, start);
    });
  }

  /** Reads what changed there. Edits made here are kept and stay unsent. */
  async synchronizeOneWayP(): Promise<void> {
    const latest = await this.dates.latest(this.modelStorageKey);
    const age = latest ? Math.floor((clock.now() - DateTimeHelper.toInstant(latest)) / 1000) : Infinity;
    if (age >= 0 && age < this.minTimeBetweenSync) {
      void this.slog({ amount: age }, 'Skipping one-way sync because it was synced recently');
      return;
    }
    await this.receive(await this.dates.start(this.modelStorageKey));
  }

  /** Compares all rows, as after a reset: what is gone there goes here, and what changed here is sent. */
  async synchronizeFromInitialDate(): Promise<void> {
    await this.receive(this.dates.initial, async ({ rows }) => {
      await this.removeGone(await rows.sentButNotRead());
      await this.pushAll();
    });
  }

  /**
   * Fills the table for a user who has no data yet. `met` holds the tables that this run has filled already: any other
   * is emptied first, apart from what still has to be sent.
   */
  async synchronizeFirst(met: Set<string>): Promise<void> {
    const read = await this.read(this.dates.initial);
    try {
      await this.dates.forget(this.modelStorageKey);
      await this.store(read, met);
      await this.finish(read);
    } finally {
      await read.rows.end();
    }
  }

  /**
   * Reads rows that are about to leave, all at once, and merges them: an old copy would undo what others have written since.
   * What cannot be read leaves without the columns that nobody has changed here.
   */
  async readBeforeSending(uuids: string[]): Promise<void> {
    const known = await columnValues<string>(this.databaseService, {
      sql:
        `SELECT uuid FROM ${quoted(this.getTableName())} AS t WHERE uuid IN (SELECT value FROM json_each(?)) ` +
        `AND iif(${mayBeSent('t')}, t.deleted_at IS NULL, t.id IS NOT NULL) AND ${this.hasChanges()}`,
      values: [JSON.stringify(uuids.filter((uuid) => !this.isMerged(uuid)))],
    });
    for (const part of chunks(known, MAX_ITEMS_PER_RULE)) {
      try {
        for (const uuid of await this.readAgain(part)) this.merged.set(uuid, clock.now());
      } catch (error) {
        if (endsSending(error)) throw error;
        void this.slog({ uuids: part, error }, 'Rows could not be read before they are sent');
      }
    }
  }

  /** Reads these rows and merges them: what was changed here since then stays. Gives those that it could read. */
  async readAgain(uuids: string[]): Promise<string[]> {
    const user = await this.users.getAuthenticatedUserP();
    if (!user) throw new Error(`Nobody is logged in to read ${this.getTableName()}`);
    const rows = (await this.rowsThere(uuids)) as { uuid: string }[];
    this.gaveWay(await storeRows(this.databaseService, this.sourceOfRows(user), rows));
    this.notifyUpdatedData(rows);
    return rows.map(({ uuid }) => uuid);
  }

  /** The same for rows that are read by their uuids. */
  protected sourceOfRows(user: User): RowSource {
    return this.source(user);
  }

  /** The back end's rows of these uuids. */
  protected rowsThere(uuids: string[]): Promise<RemoteRow[]> {
    const query = and(rule('uuid', 'in', uuids, 'string'));
    const params = { query, include: this.apiIncludes, fields: this.fields, appends: this.appends, limit: 1000 };
    return this.api.rows(this.getEndpointUrl(), params);
  }

  /** For a model whose users have to hear that a step they made gave way to one that another device had made. */
  protected gaveWay(_overruled: Overruled[]): void {}

  /** Whether a row was merged so recently that it need not be read once more. */
  private isMerged(uuid: string): boolean {
    const age = clock.now() - (this.merged.get(uuid) ?? -Infinity);
    return age >= 0 && age < STAYS_MERGED;
  }

  /** Sends the changes of one row, if it has any. */
  async push(uuid: string): Promise<PushResult> {
    await this.readBeforeSending([uuid]);
    const isMerged = this.isMerged(uuid);
    this.merged.delete(uuid);
    const target = {
      table: this.getRepository().info,
      idFields: this.idFields,
      there: this.remoteRows(),
      isMerged,
      removeHere: (uuids: string[]) => this.removeHere(uuids),
      tellLoss: () => this.tellLoss(uuid),
      companion: this.companion(),
      afterSending: this.afterSending(uuid),
    };
    const result = await pushRow(this.databaseService, target, uuid).catch((error: unknown) => {
      if (isRefusal(error)) noteRefusal(error, [this.getTableName()]);
      throw error;
    });
    // A new row has got its id.
    if (result === 'sent') this.notifyUpdatedData([{ uuid }]);
    return result;
  }

  /** Sends every changed row. One that fails does not keep the others here. */
  async pushAll(): Promise<void> {
    void this.showStage('updateRemote');
    await this.readBeforeSending(await this.unsentUuids());
    await sendChanges(this, this.progress, this.logger);
  }

  /** The rows with changes that the back end does not have. */
  async unsentUuids(): Promise<string[]> {
    const table = quoted(this.getTableName());
    return columnValues<string>(this.databaseService, {
      sql: `SELECT uuid FROM ${table} AS t WHERE ${this.ownRows()} AND ${this.hasChanges()}`,
    });
  }

  /**
   * Removes the rows that another device has deleted while something was added to them here, and tells the user. The back
   * end would take what was added, and keep it without its row. `which` is the condition of the rows `t` that are looked
   * at, where `sent.uuid` is the given one.
   */
  async giveUpDeleted(which: string, sent: string | null = null): Promise<void> {
    const known = 't.id IS NOT NULL AND t.deleted_at IS NULL';
    const rows = await this.databaseService.rows({
      sql:
        `SELECT t.id, t.uuid FROM ${quoted(this.getTableName())} AS t, (SELECT ? AS uuid) AS sent ` +
        `WHERE ${known} AND ${which} AND ${this.hasNewParts()}`,
      values: [sent],
    });
    if (!rows.length) return;
    const query = and(rule('id', 'in', rows.map(([id]) => id))); // prettier-ignore
    const there = await this.findRemoteP({ query, fields: ['id'], appends: ['false'], limit: 1000 });
    const ids = new Set(there.map(({ id }) => Number(id)));
    for (const [id, uuid] of rows as [number, string][]) {
      if (ids.has(id) || (await this.isThere({ uuid }))) continue;
      // Some of it may have arrived without an answer.
      await this.remoteRows().delete({ id, uuid });
      await this.tellLoss(uuid);
      await this.removeHere([uuid]);
    }
  }

  /** One that its user may not read alone is there. */
  private async isThere(row: RemoteRow): Promise<boolean> {
    return this.remoteRows()
      .exists(row)
      .catch((error: unknown) => {
        if (isRefusal(error)) return true;
        throw error;
      });
  }

  /** Removes the rows that the back end no longer has. */
  async removeRemoteDeletedLocalData(): Promise<void> {
    const table = quoted(this.getTableName());
    const rows = await this.databaseService.rows({
      sql: `SELECT id FROM ${table} AS t WHERE ${this.ownRows()} AND id IS NOT NULL AND NOT (${this.outlives()})`,
    });
    await this.removeGone(rows.map(([id]) => id as number));
  }

  /** All remote rows of a query, for reads that are known to be small enough to hold. Nothing is stored. */
  async findRemoteP(params: RemoteFindParams = { limit: 50 }, path = this.getMobileApiPath()): Promise<RemoteRow[]> {
    const found: RemoteRow[] = [];
    for (const part of splitLongLists(params)) found.push(...(await this.api.rows(this.api.url(path), part)));
    return found;
  }

  findOneRemoteP({ uuid, params }: { uuid: string; params?: RemoteFindParams }): Promise<RemoteRow> {
    return this.api.find(this.getEndpointUrl(), uuid, params);
  }

  /**
   * Reads and stores, then does what else belongs to the procedure. The date from which the next read starts moves only
   * at the end: after a failure everything is read again.
   */
  private async receive(since: string, then?: (read: Read) => Promise<void>): Promise<void> {
    const read = await this.read(since);
    try {
      await this.store(read);
      await then?.(read);
      await this.finish(read);
    } finally {
      await read.rows.end();
    }
  }

  private async finish({ start, whole }: Read): Promise<void> {
    if (whole && start) await this.dates.write(this.modelStorageKey, start);
    void this.showStage('done');
    void this.slog({ new_latest_sync_date: whole ? start : null }, 'Synchronization for model complete');
  }

  /**
   * Where a model is read by its parents and none are here, nothing is asked for: the read has no rows and no `start`.
   */
  protected async read(since: string): Promise<Read> {
    void this.showStage('fetchRemote');
    const user = await this.users.getAuthenticatedUserP();
    if (!user) throw new Error(`Nobody is logged in to read ${this.getTableName()}`);
    const { queries, rememberParents } = await this.queries(since, user);
    const last = (await this.dates.latest(this.modelStorageKey)) ?? undefined;
    const rows = await StagedRows.begin(this.databaseService, this.source(user), last);
    try {
      const url = this.api.url(this.getMobileApiPath());
      const time = await readPages(this.api, url, queries, rows, (page) => this.showPages(page));
      return { rows, rememberParents, ...time };
    } catch (error) {
      await rows.end();
      throw error;
    }
  }

  /** Counts as long as pages follow. The last one seldom is full, and the count would stay for what comes next. */
  private showPages({ count, currentPage, totalPages, total }: PageInfo): void {
    if (currentPage < totalPages) this.progress.setPaginationData({ count, currentPage, total: total ?? count });
    else this.progress.setData({ paginationText: ' ' });
  }

  private async queries(
    since: string,
    user: User,
  ): Promise<{ queries: RemoteFindParams[]; rememberParents?: () => Promise<void> }> {
    const params = { include: this.apiIncludes, appends: this.appends, fields: this.fields, limit: this.limit };
    const window = async (from: string) => this.window(from, user);
    const parents = await this.parents(user);
    if (!parents) return { queries: [{ query: await window(since), ...params }] };
    const dates = { since, initial: this.dates.initial };
    const asked = await queriesByParent(this.databaseService, this.modelStorageKey, [parents].flat(), dates, window);
    return { ...asked, queries: asked.queries.map((query) => ({ query, ...params })) };
  }

  /** Puts what was read into its tables. */
  protected async merge({ rows }: Read, met?: Set<string>): Promise<void> {
    this.gaveWay(await rows.merge(DateTimeHelper.utcSqlDateTimeString(), { met }));
  }

  private async store(read: Read, met?: Set<string>): Promise<void> {
    const { rows, rememberParents } = read;
    void this.showStage('updateLocal');
    await this.merge(read, met);
    // All rows of a parent, however old, are read only as long as it is new here. After an incomplete read it stays
    // new, so that the next one asks for them again.
    if (read.whole) await rememberParents?.();
    const uuidsMap: UuidsMap = {};
    for (const { table, uuids } of await rows.written(TOLD_ROWS)) {
      for (const key of uuids.length ? uuids : [table]) uuidsMap[key] = table;
    }
    if (Object.keys(uuidsMap).length) this.viewUpdateService.setUUidsMap({ uuidsMap });
  }

  /**
   * Removes those of the rows that are gone there. They are asked for by their ids: a row that a read does not bring
   * may also lie outside of what is read.
   */
  protected async removeGone(ids: number[]): Promise<void> {
    const user = ids.length ? await this.users.getAuthenticatedUserP() : null;
    if (!user) return;
    // What counts as deleted here already would come back, and without the record that it belongs to.
    const sql = `SELECT id FROM ${quoted(this.getTableName())} WHERE deleted_at IS NULL AND id IN (SELECT value FROM json_each(?))`;
    const shown = await columnValues<number>(this.databaseService, { sql, values: [JSON.stringify(ids)] });
    for (const part of chunks(shown, MAX_ITEMS_PER_RULE)) {
      const there = new Set(await this.stillThere(part, user));
      const gone = part.filter((id) => !there.has(id));
      if (!gone.length) continue;
      const rows = await this.databaseService.rows({
        sql:
          `SELECT uuid FROM ${quoted(this.getTableName())} AS t ` +
          `WHERE id IN (SELECT value FROM json_each(?)) AND NOT (${this.outlives()})`,
        values: [JSON.stringify(gone)],
      });
      const uuids = rows.map(([uuid]) => uuid as string);
      if (uuids.length) await (this.isNamedElsewhere ? this.hideHere(uuids) : this.removeHere(uuids));
    }
  }

  protected async hideHere(uuids: string[]): Promise<void> {
    await write(this.databaseService, [hiding(this.getTableName(), uuids)]);
    this.notifyUpdatedData(uuids.map((uuid) => ({ uuid })));
  }

  /**
   * Which of some rows the back end still has. They are also stored as they are now: a user who reads only his own rows
   * would never hear that one of them went to a colleague.
   */
  protected async stillThere(ids: number[], user: User, include = this.apiIncludes): Promise<number[]> {
    const query = and(rule('id', 'in', ids), ...this.stays(user));
    const params = { query, include, fields: this.fields, appends: this.appends, limit: 1000 };
    const rows = await this.api.rows(this.getEndpointUrl(), params);
    await storeRows(this.databaseService, this.source(user), rows);
    this.notifyUpdatedData(rows as { uuid: string }[]);
    return rows.map(({ id }) => Number(id));
  }

  /** Which of some rows are read under a path. */
  protected async idsUnder(path: string, ids: number[], user: User): Promise<number[]> {
    const query = and(rule('id', 'in', ids), ...this.stays(user));
    const rows = await this.api.rows(this.api.url(path), { query, fields: ['id'], appends: ['false'], limit: 1000 });
    return rows.map(({ id }) => Number(id));
  }

  /** Removes rows that are gone on the back end. A subclass also removes what belongs to them. */
  protected async removeHere(uuids: string[]): Promise<void> {
    await this.getRepository().remove(uuids);
    this.notifyUpdatedData(uuids.map((uuid) => ({ uuid })));
  }

  /** Tells the user that his edit of this row is lost, since the row was deleted there. */
  protected async tellLoss(uuid: string): Promise<void> {
    const sql = `SELECT ${this.nameHere()} FROM ${quoted(this.getTableName())} AS t WHERE uuid = ?`;
    const [name] = await columnValues<string | null>(this.databaseService, { sql, values: [uuid] });
    await this.lostEdits.tell(this.getTableName(), name ?? '');
  }

  protected showStage(stage: string): Promise<void> {
    return this.progress.showStage(this, stage);
  }

  private slog(params: object, message: string): Promise<string> {
    return this.logger.debug({ section: 'full-sync', model_name: this.getModelClassName(), ...params }, message);
  }
}
