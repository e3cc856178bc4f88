import { write, type Connection, type Statement } from '../database/connection';
import { quoted } from '../database/table-info';
import type { HttpFailure } from '../platform/native-http';
import { isRefusal, saysTaken, type RemoteRow } from './remote-api.service';
import { noteAnswer } from './sent-meanwhile';
import { leaving, rowToSend, mark, withdrawal, removal, confirmation, type SentRow, type SentTable } from './sent-rows';

/** The back end's rows of one resource, each found by the row here. */
export interface RemoteRows {
  /** Changes the row, or creates it; resolves to what the back end has then. A companion is in its member. */
  update(row: RemoteRow): Promise<RemoteRow>;
  /** Done as well when the row was gone already. */
  delete(row: RemoteRow): Promise<void>;
  exists(row: RemoteRow): Promise<boolean>;
}

/** What a service tells of its rows, for sending them. */
export interface PushTarget extends SentTable {
  there: RemoteRows;
  /** Whether the row was just merged with the back end's. Else what was not changed here stays out of what is sent. */
  isMerged: boolean;
  /** Removes rows that are gone, with all that belongs to them. */
  removeHere(uuids: string[]): Promise<void>;
  /** Tells the user that his edit of the row is lost: somebody has deleted it there. Asked before it goes here. */
  tellLoss(): Promise<void>;
  /** Shows the row again, whose deletion was refused. Resolves to whether it is there. */
  giveBack(): Promise<boolean>;
  companion?: Companion;
  /** Run with the statements that mark the row as sent. */
  afterSending?: Statement[];
}

/**
 * A row of another table that travels in the same request, such as the time of a visit. Both count as one row: they are
 * unsent when either is. Its deletion is its own, so a deleted one stays behind.
 */
export interface Companion extends SentTable {
  /** Its column with the uuid of the row that it belongs to. */
  column: string;
  /** The member of the row, sent or answered, that holds it. */
  member: string;
  exists(row: RemoteRow): Promise<boolean>;
}

export type PushResult = 'nothing to send' | 'sent' | 'removed';

/**
 * Sends the changes of one row, as it is now. Fails with the back end's status when they were refused, or when nobody
 * knows whether they arrived; then the row stays unsent.
 */
export async function pushRow(connection: Connection, target: PushTarget, uuid: string): Promise<PushResult> {
  const { there, companion } = target;
  const sent = await begin(connection, target, uuid);
  if (!sent.length) return 'nothing to send';
  const [{ row }, together] = sent;
  if (row['deleted_at']) {
    try {
      await there.delete(row);
    } catch (error) {
      if (isRefusal(error) && (await target.giveBack())) return 'removed';
      throw error;
    }
    const revived = await keepRevived(connection, target, uuid);
    if (revived) return pushRow(connection, target, revived);
    await target.removeHere([uuid]);
    return 'removed';
  }
  try {
    const main = leaving(sent[0]);
    const answer = await there.update(together ? { ...main, [companion!.member]: leaving(together) } : main);
    const answers = [answer, answer[companion?.member ?? ''] as RemoteRow];
    const confirmations = sent.flatMap((each, place) => confirmation(each, answers[place]));
    for (const each of sent) noteAnswer(connection, each.row['uuid'] as string);
    await write(connection, [...confirmations, ...(target.afterSending ?? [])]);
    return 'sent';
  } catch (error) {
    if (!isRefusal(error)) throw error;
    await write(connection, sent.flatMap(withdrawal));
    if (await isGone(there, row, error)) {
      await target.tellLoss();
      await target.removeHere([uuid]);
      return 'removed';
    }
    if (!together || !(await isGone(companion!, together.row, error))) throw error;
    await write(connection, [removal(together)]);
    return pushRow(connection, target, uuid);
  }
}

/**
 * Takes over the back end's ids and date and marks the row as sent, unless it was edited meanwhile: then only what left
 * is sent, and the edit counts as later than the back end's row.
 */
export function confirmSent(
  connection: Connection,
  { table, idFields }: SentTable,
  row: RemoteRow,
  answer: RemoteRow,
): Promise<unknown> {
  noteAnswer(connection, row['uuid'] as string);
  return write(connection, confirmation({ table, idFields, row }, answer));
}

/** Reads what is to leave and notes that a push begins, with no edit in between. Empty when there is nothing to send. */
function begin(connection: Connection, target: PushTarget, uuid: string): Promise<SentRow[]> {
  const { companion } = target;
  return connection.exclusive(async () => {
    const main = await rowToSend(connection, target, 'uuid = ?', uuid);
    if (!main) return [];
    const hasCompanion = companion && !main.row['deleted_at'];
    const together = hasCompanion && (await rowToSend(connection, companion, liveOf(companion), uuid));
    // One that could not be read is not sent without need.
    const isWhole = target.isMerged || !main.row['id'];
    const found = together && (isWhole || together.isUnsent) ? [main, together] : [main];
    if (!found.some(({ isUnsent }) => isUnsent)) return [];
    if (target.isMerged) for (const each of found) each.leftOut = [];
    await connection.run(found.flatMap(mark));
    return found;
  });
}

/** Finds the companion that travels with a row: of several the one that the back end has known longest. */
const liveOf = ({ column }: Companion) => `${quoted(column)} = ? AND deleted_at IS NULL ORDER BY id NULLS LAST, uuid`;

/**
 * A row whose deletion was taken back while it travelled stays, as a new one: the back end never gives the uuid of a
 * deleted row again. Resolves to the uuid that it has then.
 */
async function keepRevived(connection: Connection, { table }: SentTable, uuid: string): Promise<string | undefined> {
  const renewed = crypto.randomUUID();
  const sql = `UPDATE ${quoted(table.name)} SET uuid = ?, id = NULL, synced_at = NULL WHERE uuid = ? AND deleted_at IS NULL`;
  const { changes } = await write(connection, [{ sql, values: [renewed, uuid] }]);
  return changes ? renewed : undefined;
}

/**
 * A row that the back end once knew and refuses now may have been deleted there. It may know one without an id here as
 * well, since only the answer to an earlier try was lost: then its refusal names the uuid.
 */
async function isGone(there: Pick<RemoteRows, 'exists'>, row: RemoteRow, refusal: HttpFailure): Promise<boolean> {
  const mayBeGone = saysTaken(refusal, row['uuid']) || (row['id'] && [422, 500].includes(refusal.status));
  return mayBeGone ? !(await there.exists(row)) : false;
}
