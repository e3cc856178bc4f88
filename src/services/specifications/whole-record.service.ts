import { inject } from '@angular/core';
import { write, type Statement } from '../../database/connection';
import type { User } from '../../database/entities/users/user';
import type { SyncableEntity } from '../../database/entity';
import { tableInfo } from '../../database/table-info';
import { entityClassOf } from '../../database/tables';
import { AttachmentFiles } from '../../sync/attachments/attachment-files.service';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { isRefusal, type RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import type { RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { undeletion } from '../../sync/staged-statements';
import { partsQuery, partsWithoutFiles, removal, wholeUnsent, type PartRow } from '../record-parts';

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

  protected override source(_user: User): RowSource {
    const table = this.getTableName();
    return { table, hasChanges: (row) => wholeUnsent(table, row) };
  }

  /** What belongs to a row is deleted before it, since the back end might keep it. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const deleteWhole = async (row: RemoteRow) => {
      const left = await this.partsOf([row['uuid'] as string]);
      try {
        for (; left.length; left.pop()) {
          const { path, there } = left.at(-1)!;
          if (there) await this.api.delete(this.api.url(path), there);
        }
        // Another device may have added more since.
        for (const { path, rows: added } of (await this.partsThere([row])).reverse()) {
          for (const { uuid } of added) await this.api.delete(this.api.url(path), uuid as string);
        }
        await rows.delete(row);
      } catch (error) {
        // The row comes back, and with it what is still there.
        if (isRefusal(error)) await this.takeDeletionBack(left);
        throw error;
      }
    };
    return { ...rows, delete: deleteWhole };
  }

  override async deleteP(models: Entity | Entity[] | null | undefined): Promise<void> {
    await this.deleteWhole(uuidsOf(models), (table, uuids) =>
      this.databaseService.getRepository(entityClassOf(table)).deletion(uuids),
    );
  }

  private async takeDeletionBack(parts: PartRow[]): Promise<void> {
    const uuids = parts.map(({ uuid }) => uuid);
    const tables = [...new Set(parts.map(({ table }) => table))];
    await write(
      this.databaseService,
      tables.map((table) => undeletion(tableInfo(entityClassOf(table).table), uuids)),
    );
    this.viewUpdateService.wrote(Object.fromEntries(tables.map((table) => [table, []])));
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
    for (const { table, path, column, key } of partsWithoutFiles(whole)) {
      // A row may have no id yet, as after a lost answer.
      const keys = of.map((row) => row[key]).filter(Boolean);
      if (!keys.length) continue;
      const query = and(rule(column, 'in', keys, key === 'id' ? 'integer' : 'string'));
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
