import { inject } from '@angular/core';
import { clock } from '../core/clock';
import { columnValues, write, type Statement } from '../database/connection';
import type { SyncableEntity } from '../database/entity';
import { quoted } from '../database/table-info';
import { LostEdits } from './lost-edits.service';
import { endsSending, noteRefusal, sendChanges } from './part-failures';
import { isRefusal, type RemoteRow } from './remote-api.service';
import { chunks, MAX_ITEMS_PER_RULE } from './remote-query';
import { mayBeSent, unsent } from './row-markers';
import { pushRow, type Companion, type PushResult, type RemoteRows } from './row-push';
import { ModelReading } from './model-reading';
import { givingUp } from './staged-statements';

/** Milliseconds in which a whole cascade leaves after its rows were read together. */
const STAYS_MERGED = 30_000;

export const NAME_OF_ACCOUNT = '(SELECT name FROM accounts WHERE id = t.account_id)';

/** How a model sends the rows that were changed here, each after it was merged with what others have written. */
export abstract class ModelSending<Entity extends SyncableEntity> extends ModelReading<Entity> {
  private readonly lostEdits = inject(LostEdits);
  /** When rows were read and merged last, to be sent right after it. */
  private readonly merged = new Map<string, number>();

  /** Columns that are taken over from the back end's answer to a change. */
  readonly idFields: string[] = ['id'];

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

  /** The rows with changes that the back end does not have. */
  async unsentUuids(): Promise<string[]> {
    const table = quoted(this.getTableName());
    return columnValues<string>(this.databaseService, {
      sql: `SELECT uuid FROM ${table} AS t WHERE ${this.ownRows()} AND ${this.hasChanges()}`,
    });
  }

  /** Sends every changed row. One that fails does not keep the others here. */
  async pushAll(): Promise<void> {
    void this.showStage('updateRemote');
    await this.readBeforeSending(await this.unsentUuids());
    await sendChanges(this, this.progress, this.logger);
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
      giveBack: () => this.giveBack(uuid),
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

  /** Whether a row was merged so recently that it need not be read once more. */
  private isMerged(uuid: string): boolean {
    const age = clock.now() - (this.merged.get(uuid) ?? -Infinity);
    return age >= 0 && age < STAYS_MERGED;
  }

  /** Removes rows that are gone on the back end. A subclass also removes what belongs to them. */
  protected async removeHere(uuids: string[]): Promise<void> {
    await this.getRepository().remove(uuids);
    this.notifyUpdatedData(uuids.map((uuid) => ({ uuid })));
  }

  /** A row whose deletion was refused would be missing on this device only. Its user may have taken that back meanwhile. */
  private async giveBack(uuid: string): Promise<boolean> {
    const row = await this.findOneLocalP({ uuid });
    if (!row?.deleted_at || !row.id) return false;
    await write(this.databaseService, givingUp(this.getRepository().info, [uuid]));
    await this.tell(uuid, 'synchronization.message.error.deletionRefused');
    await this.readAgain([uuid]);
    return true;
  }

  /** Tells the user that his edit of this row is lost, since the row was deleted there. */
  protected tellLoss(uuid: string): Promise<void> {
    return this.tell(uuid);
  }

  private async tell(uuid: string, key?: string): Promise<void> {
    const sql = `SELECT ${this.nameHere()} FROM ${quoted(this.getTableName())} AS t WHERE uuid = ?`;
    const [name] = await columnValues<string | null>(this.databaseService, { sql, values: [uuid] });
    await this.lostEdits.tell(this.getTableName(), name ?? '', key);
  }
}
