import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { write } from '../../database/connection';
import { Attachment } from '../../database/entities/system/attachment';
import type { User } from '../../database/entities/users/user';
import type { Condition } from '../../database/where-query';
import { HttpFailure } from '../../platform/native-http';
import { NetworkState } from '../../platform/network-state';
import { BaseRemoteModelService } from '../base-remote-model.service';
import type { Read } from '../model-reading';
import { isConnectionLost, isRefusal, type RemoteRow } from '../remote-api.service';
import { and, changedSince, rule, type RemoteQuery } from '../remote-query';
import type { RemoteRows } from '../row-push';
import type { RowSource } from '../row-source';
import { StagedRows } from '../staged-rows';
import { AttachmentFiles } from './attachment-files.service';
import { AttachmentTransfer, checkKey } from './attachment-transfer.service';

const EVERYTHING = '*';
/** One file may be stuck by itself; after so many in a row nothing gets through any more. */
const LOST_DOWNLOADS = 2;

/**
 * The rows of `attachments` and their files. By itself the service of the whole table; a subclass names one type of
 * attachment and synchronises it.
 */
@Injectable({ providedIn: 'root' })
export class AttachmentService extends BaseRemoteModelService<Attachment> {
  private readonly attachmentFiles = inject(AttachmentFiles);
  private readonly network = inject(NetworkState);
  private readonly transfer = inject(AttachmentTransfer);

  readonly modelType = Attachment;
  readonly tableAlias = 'attachments';
  readonly modelApiPath = 'attachments';
  readonly modelStorageKey: string = 'attachments';
  override readonly idFields = ['id', 'remote_uuid'];

  /** The `type_id` of the service's attachments. */
  readonly attachmentType?: number;
  /** Resource of the records that files are uploaded to, and what the back end calls such a record. */
  readonly uploadApiRoute?: string;
  readonly relatedModelEntity?: string;
  /** Member of a remote row that names its record, where that does not come as the first include. */
  readonly relatedObjectProperty?: string;
  /** Files come with the synchronisation; otherwise only when a screen asks for them. */
  readonly saveLocally: boolean = true;

  /** Uuids of the records whose attachments may come, or "*" for all. */
  async downloadWhiteList(): Promise<string[]> {
    return [EVERYTHING];
  }

  /** Name of the attachment's file in the data directory. Null when it is not here and cannot be fetched now. */
  async fileOf({ uuid }: Pick<Attachment, 'uuid'>): Promise<string | null> {
    const attachment = await this.findOneLocalP({ uuid });
    if (!attachment) return null;
    if (await this.attachmentFiles.isHere(attachment)) return attachment.file_path;
    if (!this.network.online) return null;
    return this.download(attachment).catch(async (error: { status?: number }) => {
      // Deleted on another device: then nobody can do anything with it here either.
      if (error.status === 404 && attachment.id) await this.removeGone([attachment.id]).catch(() => undefined);
      return null;
    });
  }

  getURLForDownload({ uuid, remote_uuid }: Attachment): string {
    return `${this.transfer.url(remote_uuid || uuid)}/download`;
  }

  /** Takes in remote rows that were read by another road than the synchronisation. */
  async insertRemoteAttachments(given: { remoteAttachments: RemoteRow[]; whitelist?: string[] }): Promise<void> {
    const read = await this.stage(given.remoteAttachments);
    try {
      await this.takeIn(read, given.whitelist ?? (await this.downloadWhiteList()));
    } finally {
      await read.rows.end();
    }
    this.notifyUpdatedData([{}]);
  }

  override async deleteLocalP(models: Attachment | Attachment[]): Promise<void> {
    await this.removeWithFiles([models].flat(), () => super.deleteLocalP(models));
  }

  /** A file stays until its deletion was sent. */
  override async deleteP(models: Attachment | Attachment[] | null | undefined): Promise<void> {
    await this.removeWithFiles([models ?? []].flat(), () => super.deleteP(models));
  }

  protected override async removeHere(uuids: string[]): Promise<void> {
    const rows = uuids.map((uuid) => ({ uuid }));
    await this.removeWithFiles(rows, () => super.removeHere(uuids));
  }

  protected override ownRows(): string {
    return this.attachmentType ? `t.type_id = ${this.attachmentType}` : super.ownRows();
  }

  protected override window(since: string): RemoteQuery {
    return and(rule('type_id', 'equal', this.attachmentType), changedSince(since));
  }

  protected override source(): RowSource {
    const [include] = this.apiIncludes;
    const property = this.relatedObjectProperty;
    const table = this.getTableName();
    if (include) return { table, columns: { related_model_uuid: `${include}.data[0].uuid` } };
    return { table, columns: property ? { related_model_uuid: (at) => at(property) } : {} };
  }

  /**
   * Only asks for the ids and stores nothing: a row here holds more than that of the back end, such as the name of its
   * file.
   */
  protected override async stillThere(ids: number[], user: User): Promise<number[]> {
    const query = and(rule('id', 'in', ids), ...this.stays(user));
    const rows = await this.findRemoteP({ query, fields: ['id'], appends: ['false'], limit: 1000 }, this.ownPath());
    return rows.map(({ id }) => Number(id));
  }

  /** A read only adds attachments: those that are here already stay as they are. */
  protected override async merge(read: Read): Promise<void> {
    await this.takeIn(read, await this.downloadWhiteList());
  }

  /**
   * Prepares rows that are at hand for `merge`, as a read would. The next read starts at the latest change among them.
   */
  protected async stage(remoteAttachments: RemoteRow[]): Promise<Read> {
    const rows = await StagedRows.begin(this.databaseService, this.source());
    try {
      await rows.receive(JSON.stringify({ data: remoteAttachments }));
      await rows.unpack();
      const changes = remoteAttachments.map((row) => row['updated_at'] as string | null);
      const start = DateTimeHelper.latest(
        await this.dates.latest(this.modelStorageKey),
        this.dates.initial,
        ...changes,
      );
      return { rows, start, whole: true };
    } catch (error) {
      await rows.end();
      throw error;
    }
  }

  /** Of a photo that is there its user can only change what is noted of it. */
  protected override async rowsThere(uuids: string[]): Promise<RemoteRow[]> {
    const here = await this.getRepository().findByKeys(uuids);
    const known = new Map(
      here.filter((row) => !row.deleted_at && row.remote_uuid).map((row) => [row.remote_uuid, row.uuid]),
    );
    if (!known.size) return [];
    const query = and(rule('uuid', 'in', [...known.keys()], 'string'));
    const there = await this.api.rows(this.getEndpointUrl(), { query, limit: known.size });
    return there.map(({ uuid, meta, updated_at }) => ({ uuid: known.get(uuid as string), meta, updated_at }));
  }

  protected override sourceOfRows(): RowSource {
    return { table: this.getTableName() };
  }

  protected override remoteRows(): RemoteRows {
    const url = this.getEndpointUrl();
    return {
      update: async (row) => {
        const key = await this.keyThere(row);
        if (!key) return this.upload(row);
        return { ...(await this.api.update(url, key, { ...this.toRemote(row), uuid: key })), remote_uuid: key };
      },
      delete: async (row) => {
        const key = await this.keyThere(row);
        if (key) await this.api.delete(url, key);
      },
      exists: async (row) => !!(await this.transfer.find((row['remote_uuid'] || row['uuid']) as string)),
    };
  }

  /** The back end's uuid of a row. One whose upload began before may be there although no answer came. */
  private async keyThere({ uuid, remote_uuid, synced_at }: RemoteRow): Promise<string | undefined> {
    if (remote_uuid) return checkKey(remote_uuid as string);
    return synced_at ? (await this.transfer.find(uuid as string))?.uuid : undefined;
  }

  private async upload(row: RemoteRow): Promise<RemoteRow> {
    const { id, uuid, file_path: file, type_id, created_at, updated_at, meta } = row as unknown as Attachment;
    const record = (row['survey_uuid'] || row['related_model_uuid']) as string | null;
    const route = this.uploadApiRoute;
    if (!route || !record || !file) throw new Error(`Attachment ${uuid} has no file or no record to upload it to`);
    const details = { section: 'attachment-upload', model_name: this.getModelClassName(), model_id: id };
    void this.logger.info('Local attachment does not exist yet, uploading it', { ...details, filename: file });
    const fields = {
      entity_uuid: record,
      entity: this.relatedModelEntity,
      attachment_type_id: type_id,
      created_at,
      updated_at,
      attachment_meta: meta,
      attachment_uuid: uuid,
    };
    await this.transfer.upload({ route, record, file, fields });
    const found = await this.transfer.find(uuid).catch((error: unknown) => {
      // The back end refused the question, not the upload. Passed on, this would count as a refused upload, and the row
      // would lose the mark that it may have arrived.
      if (isRefusal(error)) return null;
      throw error;
    });
    if (!found) {
      void this.logger.error('Remote attachment not found.', details);
      // It may only be late: the next try finds it, or uploads it again.
      throw new HttpFailure(500, 'Error uploading local attachment', this.api.url(route, record, 'attachments'));
    }
    void this.logger.info('Local attachment successfully uploaded', details);
    return { ...found, remote_uuid: found.uuid };
  }

  private async takeIn(read: Read, whitelist: string[]): Promise<void> {
    const allowed: Condition = {
      sql: '(? OR related_model_uuid IN (SELECT value FROM json_each(?)))',
      values: [whitelist[0] === EVERYTHING ? 1 : 0, JSON.stringify(whitelist)],
    };
    const { table } = read.rows;
    await this.addNew(table, allowed);
    if (!this.saveLocally) return;
    const missing = await this.findLocalP({
      sql:
        `deleted_at IS NULL AND ifnull(file_path, '') = '' AND ${allowed.sql} AND ` +
        `(uuid IN (SELECT uuid FROM ${table}) OR remote_uuid IN (SELECT uuid FROM ${table}))`,
      values: allowed.values,
    });
    // What did not get through is read again next time. A file that fails by itself is fetched when it is asked for.
    if (!(await this.downloadAll(missing))) read.whole = false;
  }

  /** A row keeps the back end's uuid, so that it cannot come in twice. */
  private async addNew(table: string, allowed: Condition): Promise<void> {
    const sql = `
      INSERT INTO attachments
        (id, uuid, remote_uuid, related_model_uuid, type_id, meta, created_at, updated_at, synced_at)
      SELECT id, uuid, uuid, related_model_uuid, ifnull(nullif(type_id, 0), ?), meta, created_at, updated_at,
        max(?, ifnull(updated_at, ''))
      FROM ${table}
      WHERE ifnull(related_model_uuid, '') <> '' AND deleted_at IS NULL AND ${allowed.sql} AND uuid NOT IN
        (SELECT uuid FROM attachments UNION SELECT remote_uuid FROM attachments WHERE remote_uuid IS NOT NULL)`;
    const values = [this.attachmentType ?? 0, DateTimeHelper.utcSqlDateTimeString(), ...allowed.values];
    await write(this.databaseService, [{ sql, values }]);
  }

  /** One after another. False when the connection was lost on the way. */
  private async downloadAll(attachments: Attachment[]): Promise<boolean> {
    if (!attachments.length) return true;
    void this.showStage('downloading');
    let lost = 0;
    for (const [place, attachment] of attachments.entries()) {
      this.progress.setData({ paginationText: `${place + 1} / ${attachments.length}` });
      try {
        await this.download(attachment);
        lost = 0;
      } catch (error) {
        lost = isConnectionLost(error) || (error as { status?: number }).status === 401 ? lost + 1 : 0;
        if (lost === LOST_DOWNLOADS) break;
      }
    }
    this.progress.setData({ paginationText: ' ' });
    return lost < LOST_DOWNLOADS;
  }

  private async download(attachment: Attachment): Promise<string | null> {
    const { id, uuid } = attachment;
    try {
      const name = await this.attachmentFiles.download(attachment);
      this.notifyUpdatedData([{ uuid }]);
      return name;
    } catch (error) {
      const details = { section: 'attachment-download', model_id: id, error };
      void this.logger.error('Error downloading remote attachment', details);
      throw error;
    }
  }

  private async removeWithFiles(rows: { uuid: string }[], remove: () => Promise<void>): Promise<void> {
    const names = await this.attachmentFiles.namesOf(rows.map(({ uuid }) => uuid));
    await remove();
    await this.attachmentFiles.removeUnused(names);
  }
}
