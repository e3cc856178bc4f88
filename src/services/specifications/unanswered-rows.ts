import type { RemoteRow } from '../../sync/remote-api.service';

/**
 * New rows that this device has sent without getting an answer. They may have arrived: the next try must not take them
 * for the work of another device, and join them with what the user has written since.
 */
export class UnansweredRows {
  private readonly tries = new Map<string, { sent: RemoteRow; before: RemoteRow | undefined }[]>();

  /** `columns` are those that two devices write. */
  constructor(private readonly columns: readonly string[]) {}

  /** What another device has made of the row that is there: nothing, or what an earlier try of this one has replaced. */
  ofOthers(there: RemoteRow | undefined): RemoteRow | undefined {
    const tries = (there && this.tries.get(there['uuid'] as string)) ?? [];
    const own = tries.find(({ sent }) => this.columns.every((name) => sent[name] === there![name]));
    return own ? own.before : there;
  }

  /** Sends a row that takes the place of `before`, the one of another device. */
  async send(
    row: RemoteRow,
    before: RemoteRow | undefined,
    update: (row: RemoteRow) => Promise<RemoteRow>,
  ): Promise<RemoteRow> {
    const uuid = row['uuid'] as string;
    this.tries.set(uuid, [...(this.tries.get(uuid) ?? []), { sent: row, before }]);
    const answer = await update(row);
    this.tries.delete(uuid);
    return answer;
  }
}
