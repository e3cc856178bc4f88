import { columnValues } from '../../database/connection';
import type { SyncableEntity } from '../../database/entity';
import { quoted } from '../../database/table-info';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import type { PushResult, RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { isOnlyHere, sendUnderFreeUuid } from './new-rows';
import { uuidsAfter } from './shared-uuid';
import { UnansweredRows } from './unanswered-rows';

const TEXTS = ['name', 'description'];
/** What two devices write into a copy. */
const WRITTEN = [...TEXTS, 'weight'];

/**
 * One copy with what was written on either device; nothing when both wrote the same text anew, since then neither may
 * go.
 */
export function joined(here: RemoteRow, there: RemoteRow | undefined, original: RemoteRow): RemoteRow | undefined {
  if (!there) return here;
  const isOriginal = (row: RemoteRow, column: string) => row[column] === original[column];
  const isWrittenTwice = (column: string) =>
    here[column] !== there[column] && !isOriginal(here, column) && !isOriginal(there, column);
  if (TEXTS.some(isWrittenTwice)) return undefined;
  const unchanged = WRITTEN.filter((column) => isOriginal(here, column));
  return { ...here, ...Object.fromEntries(unchanged.map((column) => [column, there[column]])) };
}

/**
 * Base of the services whose rows were chosen from the catalogue, with texts of their own that start as copies. Two
 * devices that choose the same make the same row, by `sharedUuid`: it is joined when it is sent.
 */
export abstract class CatalogueCopyService<Entity extends SyncableEntity> extends BaseRemoteModelService<Entity> {
  /** Uuids of rows that were sent with texts of another device, until these are read. */
  private readonly joined = new Set<string>();
  private readonly unanswered = new UnansweredRows(WRITTEN);

  /** What a row has of the catalogue's, until its author changes it. */
  protected abstract original(row: RemoteRow): Promise<RemoteRow>;

  protected override source(): RowSource {
    return { table: this.getTableName(), waits: isOnlyHere };
  }

  /** Another device may have chosen the same, and written into it. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const update = async (row: RemoteRow): Promise<RemoteRow> => {
      if (row['id']) return rows.update(row);
      const first = row['uuid'] as string;
      // Not the uuids of further copies on this device: their user has added these on purpose.
      const own = await this.getRepository().findByKeys(uuidsAfter(first));
      const uuids = [first, ...uuidsAfter(first).filter((uuid) => own.every((copy) => copy.uuid !== uuid))];
      const found = await this.findRemoteP({ query: and(rule('uuid', 'in', uuids, 'string')), limit: uuids.length });
      const [original, tries] = [await this.original(row), await this.triesOf(first)];
      const isOwn = (there: RemoteRow) => tries.some((sent) => WRITTEN.every((name) => sent[name] === there[name]));
      const send = async (uuid: string) => {
        const known = this.unanswered.ofOthers(found.find((each) => each['uuid'] === uuid));
        const there = known && !isOwn(known) ? known : undefined;
        const whole = joined(row, there, original);
        if (!whole) return undefined;
        const answer = await this.unanswered.send({ ...whole, uuid }, there, rows.update);
        if (there) this.joined.add(uuid);
        return answer;
      };
      return sendUnderFreeUuid(row, uuids, send, (uuid) => this.rename(first, uuid, found));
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

  /** What has left of a new row so far, also before the app was started again. */
  private async triesOf(uuid: string): Promise<RemoteRow[]> {
    const [tries] = await columnValues<string>(this.databaseService, {
      sql: "SELECT json_insert(sent, '$[#]', json(base)) FROM row_notes WHERE (table_name, uuid) = (?, ?)",
      values: [this.getTableName(), uuid],
    });
    return tries ? (JSON.parse(tries) as RemoteRow[]) : [];
  }

  /** Gives the row its new uuid, and stores the copy of the other device, which `source` has kept out until now. */
  private async rename(uuid: string, renewed: string, found: RemoteRow[]): Promise<void> {
    const others = found.filter((row) => row['uuid'] !== renewed);
    const sql = `UPDATE ${quoted(this.getTableName())} SET uuid = ? WHERE uuid = ?`;
    await storeRows(this.databaseService, { table: this.getTableName() }, others, {
      before: [{ sql, values: [renewed, uuid] }],
    });
    this.viewUpdateService.renewed(this.getTableName(), { before: uuid, now: renewed });
  }
}
