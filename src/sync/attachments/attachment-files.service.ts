import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { write } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import type { Attachment } from '../../database/entities/system/attachment';
import { Files } from '../../platform/files';
import { AttachmentTransfer } from './attachment-transfer.service';

/** Keeps the rows of `attachments` and the files in step, so that no file stays here that no row names. */
@Injectable({ providedIn: 'root' })
export class AttachmentFiles {
  private readonly database = inject(DatabaseService);
  private readonly files = inject(Files);
  private readonly logger = inject(LoggerService);
  private readonly transfer = inject(AttachmentTransfer);

  async isHere({ file_path }: Attachment): Promise<boolean> {
    return !!file_path && (await this.files.exists(file_path));
  }

  /** Downloads the file of a row, as it was read, and resolves to its name; null when the row is gone meanwhile. */
  async download({ uuid, remote_uuid, file_path }: Attachment): Promise<string | null> {
    const name = await this.transfer.download(remote_uuid || uuid);
    // Not an edit: the row's markers stay as they are.
    const sql = 'UPDATE attachments SET file_path = ? WHERE uuid = ? AND file_path IS ?';
    const noted = await write(this.database, [{ sql, values: [name, uuid, file_path] }]).catch(async (error) => {
      // Nothing would lead to it any more.
      await this.files.remove(name).catch(() => undefined);
      throw error;
    });
    if (noted.changes) return name;
    // Another download was faster, or the row was deleted.
    await this.removeUnused([name]);
    const [row] = await this.database.rows({ sql: 'SELECT file_path FROM attachments WHERE uuid = ?', values: [uuid] });
    return (row?.[0] as string | null | undefined) ?? null;
  }

  async namesOf(uuids: string[]): Promise<string[]> {
    const sql =
      "SELECT file_path FROM attachments WHERE uuid IN (SELECT value FROM json_each(?)) AND ifnull(file_path, '') <> ''";
    return (await this.database.rows({ sql, values: [JSON.stringify(uuids)] })).flat() as string[];
  }

  /**
   * Removes files that no row names any more. Saves that were under way come first, since one of them may name a file
   * again. The rows are gone already, so a file that cannot be removed is no failure.
   */
  async removeUnused(names: string[]): Promise<void> {
    if (!names.length) return;
    const sql = 'SELECT file_path FROM attachments WHERE file_path IN (SELECT value FROM json_each(?))';
    const remove = async () => {
      const used = (await this.database.rows({ sql, values: [JSON.stringify(names)] })).flat();
      const unused = names.filter((name) => !used.includes(name));
      const results = await Promise.allSettled(unused.map((name) => this.files.remove(name)));
      const failure = results.find(({ status }) => status === 'rejected');
      if (failure) throw (failure as PromiseRejectedResult).reason;
    };
    await this.database.exclusive(remove).catch((error: unknown) => {
      void this.logger.warn('A file of a removed attachment is still here.', { amount: names.length, error });
    });
  }
}
