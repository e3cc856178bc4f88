import { saysTaken, type RemoteRow } from '../../sync/remote-api.service';
import type { RemoteRows } from '../../sync/row-push';
import { uuidsAfter } from './shared-uuid';

/**
 * For rows that two devices can each make under the same uuid: one that was never sent is not merged with that of the
 * other device when it is read. The two are joined when it is sent.
 */
export const isOnlyHere = (here: string): string => `${here}.id IS NULL`;

/**
 * Sends a new row under the first of these uuids that the back end takes: it never takes that of a deleted row again. `send`
 * gives nothing where the row must not have a uuid. The push goes on with the row under the uuid that it has got.
 */
export async function sendUnderFreeUuid(
  row: RemoteRow,
  uuids: string[],
  send: (uuid: string) => Promise<RemoteRow | undefined>,
  rename: (renewed: string) => Promise<unknown>,
): Promise<RemoteRow> {
  let refusal: unknown;
  for (const uuid of [...uuids, crypto.randomUUID()]) {
    const answer = await send(uuid).catch((error: unknown) => {
      if (!saysTaken(error, uuid)) throw error;
      refusal ??= error;
    });
    if (!answer) continue;
    if (uuid !== row['uuid']) await rename(uuid);
    row['uuid'] = uuid;
    return answer;
  }
  throw refusal;
}

/** For rows that two devices make alike: the same was chosen and removed before where the uuid is taken. */
export function underFreeUuid(
  rows: RemoteRows,
  rename: (uuid: string, renewed: string) => Promise<unknown>,
): RemoteRows {
  const update = (row: RemoteRow): Promise<RemoteRow> => {
    if (row['id']) return rows.update(row);
    const first = row['uuid'] as string;
    const send = (uuid: string) => rows.update({ ...row, uuid });
    return sendUnderFreeUuid(row, [first, ...uuidsAfter(first)], send, (uuid) => rename(first, uuid));
  };
  return { ...rows, update };
}
