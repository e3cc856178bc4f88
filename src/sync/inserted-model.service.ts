import { write } from '../database/connection';
import type { SyncableEntity } from '../database/entity';
import { quoted } from '../database/table-info';
import { BaseRemoteModelService } from './base-remote-model.service';
import type { RemoteRow } from './remote-api.service';
import { and, or, rule } from './remote-query';
import { isUnknown, unsent } from './row-markers';
import type { RemoteRows } from './row-push';

/**
 * Base of the service of a table whose rows the back end only takes as new ones, and may give uuids of its own. One whose
 * last answer was lost may be there already, and must not be added twice.
 */
export abstract class InsertedModelService<Entity extends SyncableEntity> extends BaseRemoteModelService<Entity> {
  /** The columns by which a row is found that has another uuid there. */
  protected abstract readonly identity: readonly string[];
  /** What else its user can change. */
  protected readonly edited: readonly string[] = [];

  protected override remoteRows(): RemoteRows {
    const url = this.getEndpointUrl();
    const columns = () => [...this.identity, ...this.edited];
    return {
      ...super.remoteRows(),
      update: async (row) => {
        const sent = await this.findSent(row);
        const isSame = sent && columns().every((name) => sent[name] === row[name]);
        const known = sent && { id: sent['id'], uuid: sent['uuid'] };
        const answer = isSame ? sent : await this.api.insert(url, { ...this.toRemote(row), ...known });
        if (!row['id'] && answer['uuid']) await this.goOnAs(answer['uuid'] as string, row);
        return answer;
      },
      delete: async (row) => this.api.delete(url, ((await this.findSent(row)) ?? row)['uuid'] as string),
    };
  }

  /** What the back end has made of a row that was sent without an answer. */
  private async findSent(row: RemoteRow): Promise<RemoteRow | undefined> {
    if (!isUnknown(row['synced_at'])) return undefined;
    const isNew = !row['id'] && this.identity.every((name) => row[name]);
    const same = isNew ? [and(...this.identity.map((name) => rule(name, 'equal', row[name], 'string')))] : [];
    const query = or(rule('uuid', 'equal', row['uuid'], 'string'), ...same);
    const found = await this.api.search(this.getEndpointUrl(), query);
    return found.find(({ uuid }) => uuid === row['uuid']) ?? found[0];
  }

  /**
   * Gives the row the uuid that it has there; the push goes on with it. A read may have brought it under that uuid already:
   * of the two, the one that was edited last stays.
   */
  private async goOnAs(now: string, row: RemoteRow): Promise<void> {
    const before = row['uuid'] as string;
    if (now === before) return;
    const table = this.getTableName();
    const name = quoted(table);
    const isCopyEdited = `${unsent('read')} AND sent.updated_at IS ?3`;
    await write(this.databaseService, [
      {
        sql: `DELETE FROM ${name} AS read WHERE uuid = ?1 AND EXISTS (SELECT 1 FROM ${name} AS sent WHERE uuid = ?2 AND NOT (${isCopyEdited}))`,
        values: [now, before, row['updated_at'] as string],
      },
      { sql: `UPDATE OR IGNORE ${name} SET uuid = ? WHERE uuid = ?`, values: [now, before] },
      { sql: `DELETE FROM ${name} WHERE uuid = ?`, values: [before] },
    ]);
    row['uuid'] = now;
    this.viewUpdateService.renewed(table, { before, now });
  }
}
