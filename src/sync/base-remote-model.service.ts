import { clock } from '../core/clock';
import { DateTimeHelper } from '../core/date-time-helper';
import { columnValues, write } from '../database/connection';
import type { User } from '../database/entities/users/user';
import type { SyncableEntity } from '../database/entity';
import { quoted } from '../database/table-info';
import { hiding } from './hidden-rows';
import { isRefusal, type RemoteRow } from './remote-api.service';
import { and, chunks, MAX_ITEMS_PER_RULE, rule, type RemoteQuery } from './remote-query';
import type { StagedRows } from './staged-rows';
import type { Read } from './model-reading';
import { ModelSending } from './model-sending';

/**
 * Base of the service of a table that is synchronised. A subclass says where and what to read; reading, merging and
 * sending are the same for all. Here are the kinds of synchronisation that are made of them, and what becomes of rows that
 * are gone there.
 */
export abstract class BaseRemoteModelService<Entity extends SyncableEntity> extends ModelSending<Entity> {
  /** Seconds for which a one-way synchronisation is not repeated. */
  readonly minTimeBetweenSync: number = 0;

  /**
   * Rules that a row on the back end has to fulfil to stay on this device. One that does not is removed here like a
   * deleted one.
   */
  protected stays(_user: User): RemoteQuery['rules'] {
    return [];
  }

  /**
   * Whether other records name the rows, as orders name their account. One that is gone there then only counts as deleted
   * here, or these would lose its name.
   */
  protected readonly isNamedElsewhere: boolean = false;

  /** The path under which a row that is gone is missing: what a user no longer works with may still be there for others. */
  protected ownPath(): string {
    return this.modelApiPath;
  }

  /**
   * How a one-way synchronisation learns which rows are gone there: from what it reads, where that is always all of them, or
   * from a list of their ids, where they are too many. Of other tables only the user's own check tells.
   */
  protected readonly findsGone?: 'by rows' | 'by ids';

  /** `findsGone`, for services in which it depends on the edition. */
  protected looksForGone(): typeof this.findsGone {
    return this.findsGone;
  }

  /**
   * Whether rows are read only since others name them, as the accounts of colleagues in old visits. Those that are new here
   * are hidden at once: nothing new is done with them.
   */
  protected readsNames(): boolean {
    return false;
  }

  /** Whether row `t` has something that keeps it here although the back end no longer has it: fixed SQL. */
  protected outlives(): string {
    return this.hasChanges();
  }

  protected override async merge(read: Read, met?: Set<string>): Promise<void> {
    const shown = `SELECT uuid FROM ${quoted(this.getTableName())} WHERE deleted_at IS NULL`;
    const sql = `SELECT uuid FROM ${read.rows.table} WHERE uuid NOT IN (${shown})`;
    const added = this.readsNames() ? await columnValues<string>(this.databaseService, { sql }) : [];
    await super.merge(read, met);
    if (added.length) await this.hideHere(added);
  }

  /**
   * Reads what changed there, stores it, and sends what changed here. `isRepeated` says that the same run has done so before:
   * then a model that is read by its parents is read only for those that are new since.
   */
  async synchronizeP(isRepeated = false): Promise<void> {
    const send = async ({ start, whole }: Read) => {
      await this.pushAll();
      if (whole && start) await this.dates.writePush(this.modelStorageKey, start);
    };
    await this.receive(await this.unreadSince(isRepeated), send, isRepeated);
  }

  /** Reads what changed there, in the same way. Edits made here are kept and stay unsent. */
  async synchronizeOneWayP(isRepeated = false): Promise<void> {
    const latest = await this.dates.latest(this.modelStorageKey);
    const age = latest ? Math.floor((clock.now() - DateTimeHelper.toInstant(latest)) / 1000) : Infinity;
    if (age >= 0 && age < this.minTimeBetweenSync) {
      void this.slog({ amount: age }, 'Skipping one-way sync because it was synced recently');
      return;
    }
    const findGone = async ({ rows }: Read) => {
      if (this.looksForGone() === 'by rows') await this.removeGone(await this.notBrought(rows));
      if (this.looksForGone() === 'by ids') await this.removeRemoteDeletedLocalData();
    };
    await this.receive(await this.unreadSince(isRepeated), findGone, isRepeated);
  }

  /** Where nothing is here, all is unread, also where an earlier version took the empty lists of a user without rights for read. */
  protected async unreadSince(isRepeated: boolean): Promise<string> {
    return isRepeated || (await this.hasRows()) ? this.dates.start(this.modelStorageKey) : this.dates.initial;
  }

  /**
   * Whether a read from this date is the first that brings something, which may leave out what is over. When the dates were
   * set back, everything is read again as well, but here it may still stand as open.
   */
  protected async isFirstRead(since: string): Promise<boolean> {
    if (since !== this.dates.initial) return false;
    return (await this.dates.latest(this.modelStorageKey)) !== since || !(await this.hasRows());
  }

  /** Whether the table has rows that count: what was hidden does not. */
  async hasRows(): Promise<boolean> {
    const sql = `SELECT 1 FROM ${quoted(this.getTableName())} WHERE deleted_at IS NULL LIMIT 1`;
    return (await this.databaseService.rows({ sql })).length > 0;
  }

  /** Which rows that should have come with a read of all did not. */
  protected notBrought(rows: StagedRows): Promise<number[]> {
    return rows.sentButNotRead();
  }

  /** Compares all rows, as after a reset: what is gone there goes here, and what changed here is sent. */
  async synchronizeFromInitialDate(): Promise<void> {
    await this.receive(this.dates.initial, async ({ rows }) => {
      await this.removeGone(await this.notBrought(rows));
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
   * Reads and stores, then does what else belongs to the procedure. The date from which the next read starts moves only
   * at the end: after a failure everything is read again.
   */
  private async receive(since: string, then: (read: Read) => Promise<void>, isRepeated = false): Promise<void> {
    const read = await this.read(since, isRepeated);
    try {
      await this.store(read);
      await then(read);
      await this.finish(read);
    } finally {
      await read.rows.end();
    }
  }

  private async finish({ start, whole, rows }: Read): Promise<void> {
    const model = this.modelStorageKey;
    if (whole && start) {
      // Before the user has his rights, the back end may list nothing. Then all of it is still unread.
      const hasBegun = (await this.dates.start(model)) > this.dates.initial || (await rows.written(0)).length;
      await this.dates.write(model, hasBegun ? start : this.dates.initial);
    }
    void this.showStage('done');
    void this.slog({ new_latest_sync_date: whole ? start : null }, 'Synchronization for model complete');
  }

  /** Removes the rows that the back end no longer has. */
  async removeRemoteDeletedLocalData(): Promise<void> {
    const sent = `t.id IS NOT NULL AND t.deleted_at IS NULL AND NOT (${this.outlives()})`;
    const here = `FROM ${quoted(this.getTableName())} AS t WHERE ${this.ownRows()} AND ${sent}`;
    if (this.looksForGone() === 'by ids') await this.compareIds(here);
    else await this.removeGone(await columnValues<number>(this.databaseService, { sql: `SELECT id ${here}` }));
  }

  /**
   * As a rule nothing is gone: then there are as many rows as here, and no list is needed. What only the back end has is
   * read, or an answer that lacked rows by mistake would take them away for good.
   */
  private async compareIds(here: string): Promise<void> {
    // Of a table that his synchronisation does not read, a user lacks all rows for a reason.
    if (!(await this.dates.latest(this.modelStorageKey))) return;
    const user = (await this.users.getAuthenticatedUserP())!;
    const query = await this.window(this.dates.initial, user);
    const params = { query, fields: ['id'], appends: ['false'] };
    const [count] = await columnValues<number>(this.databaseService, { sql: `SELECT count(*) ${here}` });
    if (count === (await this.api.count(this.api.url(this.ownPath()), params))) return;
    const rows = await this.findRemoteP({ ...params, limit: 1000 }, this.ownPath());
    const there = new Set(rows.map(({ id }) => Number(id)));
    const known = new Set(await columnValues<number>(this.databaseService, { sql: `SELECT id ${here}` }));
    const lacking = [...there].filter((id) => !known.has(id));
    for (const part of chunks(lacking, MAX_ITEMS_PER_RULE)) await this.stillThere(part, user);
    await this.removeGone([...known].filter((id) => !there.has(id)));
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

  /**
   * Which of some rows the back end still has. They are also stored as they are now: a user who reads only his own rows
   * would never hear that one of them went to a colleague.
   */
  protected async stillThere(
    ids: number[],
    user: User,
    include = this.apiIncludes,
    path = this.ownPath(),
  ): Promise<number[]> {
    const query = and(rule('id', 'in', ids), ...this.stays(user));
    const params = { query, include, fields: this.fields, appends: this.appends, limit: 1000 };
    const rows = await this.storeAnswer(this.api.rows(this.api.url(path), params), this.source(user));
    this.notifyUpdatedData(rows as { uuid: string }[]);
    return rows.map(({ id }) => Number(id));
  }

  protected async hideHere(uuids: string[]): Promise<void> {
    await write(this.databaseService, [hiding(this.getTableName(), uuids)]);
    this.notifyUpdatedData(uuids.map((uuid) => ({ uuid })));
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
        `WHERE ${known} AND ${which}`,
      values: [sent],
    });
    if (!rows.length) return;
    const query = and(rule('id', 'in', rows.map(([id]) => id))); // prettier-ignore
    const there = await this.findRemoteP({ query, fields: ['id'], appends: ['false'], limit: 1000 });
    const ids = new Set(there.map(({ id }) => Number(id)));
    for (const [id, uuid] of rows as [number, string][]) {
      if (ids.has(id) || (await this.isThere({ uuid })) || (await this.replaceByNew(uuid))) continue;
      // Some of it may have arrived without an answer.
      await this.remoteRows().delete({ id, uuid });
      await this.tellLoss(uuid);
      await this.removeHere([uuid]);
    }
  }

  /**
   * Where another device has made the row anew after it deleted it: removes the one here, once what was added to it has gone
   * over to the new one. Resolves to whether it was so.
   */
  protected async replaceByNew(_uuid: string): Promise<boolean> {
    return false;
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
}
