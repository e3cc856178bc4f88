import { inject } from '@angular/core';
import type { Address } from '../core/address';
import { inTime } from '../core/in-time';
import { DateTimeHelper } from '../core/date-time-helper';
import { write } from '../database/connection';
import { quoted } from '../database/table-info';
import { BaseLocalModelService } from '../database/base-local-model.service';
import type { User } from '../database/entities/users/user';
import type { SyncableEntity } from '../database/entity';
import type { UuidsMap } from '../database/view-update.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { queriesByParent, type ParentRows } from './known-parents';
import type { Overruled } from './merge-unsent';
import { PersistentReads } from './persistent-reads.service';
import { RemoteApi, type RemoteRow } from './remote-api.service';
import { and, changedSince, rule, splitLongLists, type RemoteFindParams, type RemoteQuery } from './remote-query';
import { readPages, type ReadTime } from './remote-read';
import { isUnknown } from './row-markers';
import { tablesOf, type RowSource } from './row-source';
import { answersSoFar } from './sent-meanwhile';
import { StagedRows, type PageInfo } from './staged-rows';
import { storeRows } from './store-rows';
import { SyncDates } from './sync-dates.service';
import { SynchronizationModalService } from './synchronization-modal.service';

/** Screens are told which rows were read as long as they are few, else only the table. */
const TOLD_ROWS = 200;

/** Milliseconds for which a save waits for the back end. */
const PATIENCE = 3000;

type Parents = ParentRows | ParentRows[] | undefined;

/** A finished read whose rows wait to be merged. */
export interface Read extends ReadTime {
  rows: StagedRows;
  /** For a model that is read by its parents: notes for which of them that was done. */
  rememberParents?: () => Promise<void>;
}

/** What a model reads, and how that gets into its tables. */
export abstract class ModelReading<Entity extends SyncableEntity> extends BaseLocalModelService<Entity> {
  protected readonly api = inject(RemoteApi);
  protected readonly dates = inject(SyncDates);
  protected readonly progress = inject(SynchronizationModalService);
  protected readonly reads = inject(PersistentReads);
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

  /**
   * Which rows are left out unless they are here already, such as closed accounts: nobody needs them, and they would pile up
   * over the years. Fixed SQL.
   */
  protected readonly notAdded: string | null = null;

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

  /**
   * Where a model is read by its parents and none are here, nothing is asked for: the read has no rows and no `start`.
   * With `isRepeated`, where the same synchronisation has read the model before, only new parents are asked for.
   */
  protected async read(since: string, isRepeated = false): Promise<Read> {
    void this.showStage('fetchRemote');
    const user = await this.users.getAuthenticatedUserP();
    if (!user) throw new Error(`Nobody is logged in to read ${this.getTableName()}`);
    const { queries, rememberParents, onlyNew } = await this.queries(since, user, isRepeated);
    const last = (await this.dates.latest(this.modelStorageKey)) ?? undefined;
    const rows = await StagedRows.begin(this.databaseService, this.source(user), last);
    try {
      const url = this.api.url(this.getMobileApiPath());
      const ask = (params: RemoteFindParams) => this.reads.read(url, () => this.api.page(url, params));
      const time = await readPages(ask, url, queries, rows, (page) => this.showPages(page));
      // What changed meanwhile for the other parents is still unread.
      return { rows, rememberParents, ...time, ...(onlyNew && { start: '' }) };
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
    isRepeated: boolean,
  ): Promise<{ queries: RemoteFindParams[]; rememberParents?: () => Promise<void>; onlyNew?: boolean }> {
    const params = { include: this.apiIncludes, appends: this.appends, fields: this.fields, limit: this.limit };
    const window = async (from: string) => this.window(from, user);
    const parents = await this.parents(user);
    if (!parents) return { queries: [{ query: await window(since), ...params }] };
    const { initial } = this.dates;
    // Where the read before was not whole, there may be no date yet.
    const onlyNew = isRepeated && since !== initial;
    const dates = { since, initial, onlyNew };
    const asked = await queriesByParent(this.databaseService, this.modelStorageKey, [parents].flat(), dates, window);
    return { ...asked, onlyNew, queries: asked.queries.map((query) => ({ query, ...params })) };
  }

  protected async store(read: Read, met?: Set<string>): Promise<void> {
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

  /** Puts what was read into its tables. */
  protected async merge({ rows }: Read, met?: Set<string>): Promise<void> {
    if (this.notAdded) {
      const isNew = `uuid NOT IN (SELECT uuid FROM ${quoted(this.getTableName())})`;
      await write(this.databaseService, [{ sql: `DELETE FROM ${rows.table} WHERE ${this.notAdded} AND ${isNew}` }]);
    }
    this.gaveWay(await rows.merge(DateTimeHelper.utcSqlDateTimeString(), { met }));
  }

  /**
   * Leaves a trace of edits that gave way to what others have written, without their words. A model whose users have to hear
   * of it tells them as well.
   */
  protected gaveWay(overruled: Overruled[]): void {
    for (const { table, uuid, columns } of overruled) {
      void this.logger.info('An edit gave way', { table, uuid, columns });
    }
  }

  /** Reads these rows and merges them: what was changed here since then stays. Gives those that it could read. */
  async readAgain(uuids: string[]): Promise<string[]> {
    const user = await this.users.getAuthenticatedUserP();
    if (!user) throw new Error(`Nobody is logged in to read ${this.getTableName()}`);
    const rows = (await this.storeAnswer(this.rowsThere(uuids), this.sourceOfRows(user))) as { uuid: string }[];
    this.notifyUpdatedData(rows);
    return rows.map(({ uuid }) => uuid);
  }

  /** Stores the rows of an answer as soon as it comes. What was sent while it was on its way is newer, and stays. */
  protected async storeAnswer(answer: Promise<RemoteRow[]>, source: RowSource): Promise<RemoteRow[]> {
    const began = answersSoFar(this.databaseService);
    const rows = await answer;
    this.gaveWay(await storeRows(this.databaseService, source, rows, { began }));
    return rows;
  }

  /**
   * The same before somebody saves over what others may have written meanwhile. A back end that does not answer soon is like
   * none: then there is nothing newer.
   */
  async readNewer(uuids: string[]): Promise<void> {
    // While the user's own last change is on its way, what is there is most likely that change.
    const known = (await this.getRepository().findByKeys(uuids)).filter((row) => row.id && !isUnknown(row.synced_at));
    if (!known.length) return;
    const read = this.readAgain(known.map(({ uuid }) => uuid));
    await inTime(read, PATIENCE).catch((error: unknown) => this.slog({ uuids, error }, 'Rows could not be read before they were saved')); // prettier-ignore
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

  /** All remote rows of a query, for reads that are known to be small enough to hold. Nothing is stored. */
  async findRemoteP(params: RemoteFindParams = { limit: 50 }, path = this.getMobileApiPath()): Promise<RemoteRow[]> {
    const found: RemoteRow[] = [];
    for (const part of splitLongLists(params)) found.push(...(await this.api.rows(this.api.url(path), part)));
    return found;
  }

  findOneRemoteP({ uuid, params }: { uuid: string; params?: RemoteFindParams }): Promise<RemoteRow> {
    return this.api.find(this.getEndpointUrl(), uuid, params);
  }

  protected showStage(stage: string): Promise<void> {
    return this.progress.showStage(this, stage);
  }

  protected slog(params: object, message: string): Promise<string> {
    return this.logger.debug({ section: 'full-sync', model_name: this.getModelClassName(), ...params }, message);
  }
}
