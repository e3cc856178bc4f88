import { inject } from '@angular/core';
import type { Statement } from '../../database/connection';
import type { SyncableEntity } from '../../database/entity';
import { entityClassOf } from '../../database/tables';
import { AttachmentFiles } from '../../sync/attachments/attachment-files.service';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { RemoteRow } from '../../sync/remote-api.service';
import { unsent } from '../../sync/row-markers';
import { and, rule } from '../../sync/remote-query';
import type { RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { directPart, partsQuery, partsWithoutFiles, removal, wholeUnsent, type PartRow } from '../record-parts';

type Deletion = (table: string, uuids: string[]) => Statement[];

/**
 * Base of the services whose rows have others that belong to them, by `record-parts.ts`: those are deleted with their
 * row, here and on the back end.
 */
export abstract class WholeRecordService<Entity extends SyncableEntity> extends BaseRemoteModelService<Entity> {
  private readonly attachmentFiles = inject(AttachmentFiles);

  protected override hasChanges(): string {
    return wholeUnsent(this.getTableName(), 't');
  }

  protected override source(): RowSource {
    const table = this.getTableName();
    return { table, hasChanges: (row) => wholeUnsent(table, row) };
  }

  /** What belongs to a row is deleted before it, since the back end might keep it. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const deleteWhole = async (row: RemoteRow) => {
      const parts = await this.partsOf([row['uuid'] as string]);
      for (const { path, there } of parts.reverse()) if (there) await this.api.delete(this.api.url(path), there);
      // Another device may have added more since.
      for (const { path, rows: added } of (await this.partsThere([row])).reverse()) {
        for (const { uuid } of added) await this.api.delete(this.api.url(path), uuid as string);
      }
      await rows.delete(row);
    };
    return { ...rows, delete: deleteWhole };
  }

  override async deleteP(models: Entity | Entity[] | null | undefined): Promise<void> {
    await this.deleteWhole(uuidsOf(models), (table, uuids) =>
      this.databaseService.getRepository(entityClassOf(table)).deletion(uuids),
    );
  }

  override softDeleteLocalP(models: Entity | Entity[]): Promise<void> {
    return this.deleteP(models);
  }

  override deleteLocalP(models: Entity | Entity[]): Promise<void> {
    return this.removeHere(uuidsOf(models));
  }

  protected override removeHere(uuids: string[], table = this.getTableName()): Promise<void> {
    return this.deleteWhole(uuids, (each, rows) => [removal(each, rows)], table);
  }

  /**
   * Removes the rows that another device has deleted while something was added to them here, and tells the user. The back
   * end would take what was added, and keep it without its row.
   */
  async giveUpDeleted(): Promise<void> {
    const table = this.getTableName();
    const isNew = directPart(table, 't', (_, part) => `(${part}.id IS NULL AND ${unsent(part)})`);
    const sql = `SELECT id, uuid FROM ${table} AS t WHERE id IS NOT NULL AND deleted_at IS NULL AND ${isNew}`;
    const rows = await this.databaseService.rows({ sql });
    if (!rows.length) return;
    const known = rows.map(([id]) => id);
    const query = and(rule('id', 'in', known));
    const there = await this.findRemoteP({ query, fields: ['id'], appends: ['false'], limit: 1000 });
    const ids = new Set(there.map(({ id }) => Number(id)));
    for (const [id, uuid] of rows as [number, string][]) {
      if (ids.has(id)) continue;
      // Some of it may have arrived without an answer.
      await this.remoteRows().delete({ id, uuid });
      await this.tellLoss(uuid);
      await this.removeHere([uuid]);
    }
  }

  /** In one transaction, so that nothing stays here whose row is gone. */
  private async deleteWhole(uuids: string[], deletion: Deletion, of = this.getTableName()): Promise<void> {
    if (!uuids.length) return;
    const tables = new Map([[of, uuids]]);
    const files = await this.databaseService.exclusive(async () => {
      const parts = await this.partsOf(uuids, of);
      for (const { table, uuid } of parts) tables.set(table, [...(tables.get(table) ?? []), uuid]);
      const names = await this.attachmentFiles.namesOf(tables.get('attachments') ?? []);
      await this.databaseService.run([...tables].flatMap(([table, rows]) => deletion(table, rows)));
      return names;
    });
    const amount = [...tables.values()].flat().length;
    void this.logger.debug({ section: 'delete-local', uuid: uuids, amount }, 'Deleted whole rows');
    this.viewUpdateService.wrote(Object.fromEntries(tables));
    await this.attachmentFiles.removeUnused(files);
  }

  /** What belongs to some rows on the back end, by table and without files; rows before their parts. */
  protected async partsThere(
    of: RemoteRow[],
    whole = this.getTableName(),
  ): Promise<{ table: string; path: string; rows: RemoteRow[] }[]> {
    const found = [];
    for (const { table, path, column, key } of of.length ? partsWithoutFiles(whole) : []) {
      const query = and(rule(column, 'in', of.map((row) => row[key]), key === 'id' ? 'integer' : 'string')); // prettier-ignore
      const rows = await this.findRemoteP({ query, limit: 1000 }, path);
      found.push({ table, path, rows }, ...(await this.partsThere(rows, table)));
    }
    return found;
  }

  protected async partsOf(uuids: string[], table = this.getTableName()): Promise<PartRow[]> {
    const sql = partsQuery(table);
    const rows = sql ? await this.databaseService.rows({ sql, values: [JSON.stringify(uuids)] }) : [];
    return rows.map(([table, path, uuid, there]) => ({ table, path, uuid, there }) as PartRow);
  }
}

const uuidsOf = (models: { uuid: string } | { uuid: string }[] | null | undefined): string[] =>
  [models ?? []].flat().map(({ uuid }) => uuid);
