import { saysTaken, type RemoteRow } from '../../sync/remote-api.service';
import type { RemoteRows } from '../../sync/row-push';
import { uuidsAfter } from './shared-uuid';

/**
 * For rows that two devices can each make under the same uuid: one that was never sent is not merged with that of the
 * other device when it is read. The two are joined when it is sent.
 */
export const isOnlyHere = (here: string): string => `${here}.id IS NULL`;

/**
 * Sends a new row under the next uuid where its own was taken: the same was chosen and removed before, and the back end
 * never takes a uuid again.
 */
export function underFreeUuid(
  rows: RemoteRows,
  rename: (uuid: string, renewed: string) => Promise<unknown>,
): RemoteRows {
  const update = async (row: RemoteRow): Promise<RemoteRow> => {
    const first = row['uuid'] as string;
    try {
      return await rows.update(row);
    } catch (refusal) {
      if (row['id'] || !saysTaken(refusal)) throw refusal;
      for (const uuid of [...uuidsAfter(first), crypto.randomUUID()]) {
        const answer = await rows.update({ ...row, uuid }).catch((error: unknown) => {
          if (!saysTaken(error)) throw error;
        });
        if (!answer) continue;
        await rename(first, uuid);
        // The push goes on with the row under its new uuid.
        row['uuid'] = uuid;
        return answer;
      }
      throw refusal;
    }
  };
  return { ...rows, update };
}
