import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { environment } from '../../core/environment';
import { HttpNativeService } from '../../core/http-native.service';
import { TranslationService } from '../../core/translation.service';
import { UtilityService } from '../../core/utility.service';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { columnValues, write } from '../../database/connection';
import { PaintingSystem } from '../../database/entities/specifications/painting-system';
import type { EntityClass } from '../../database/entity';
import { tableInfo } from '../../database/table-info';
import { Files } from '../../platform/files';
import { NativeHttp } from '../../platform/native-http';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { PersistentReads } from '../../sync/persistent-reads.service';
import { unreadable } from '../../sync/remote-api.service';
import { StagedRows } from '../../sync/staged-rows';
import { SynchronizationModalService } from '../../sync/synchronization-modal.service';
import { CATALOGUE_TABLES, CHANGING_TABLES } from './catalogue-tables';

const SECTION = 'product-catalog';
const NOT_LOADED = 'productCatalog.message.error.download';
const FILE = 'product-catalogue.sqlite';
/** Rows may still have been written with an earlier time when the last run began. */
const OVERLAP_SECONDS = 60;
const NONE = '[]';

/**
 * What specifications name of the catalogue, by its tables. They go on showing what it has ended: these rows are only
 * marked as deleted.
 */
const NAMED: Record<string, string | undefined> = {
  building_parts: 'SELECT building_part_id AS id FROM specification_building_part',
  painting_systems:
    'SELECT painting_system_id AS id FROM specification_surfaces ' +
    'UNION SELECT alternative_painting_system_id FROM specification_surfaces',
  pre_treatments: 'SELECT pre_treatment_id AS id FROM specification_surface_pre_treatment',
  section_groups: 'SELECT section_group_id AS id FROM specification_section',
  // Painting systems are made up of them, too.
  sections: 'SELECT section_id AS id FROM specification_section UNION SELECT section_id FROM painting_system_section',
};

/** A date from which a version of the app reads the changes once more. */
interface Migration {
  name: string;
  /** In unix seconds. */
  since: number;
}

/** Keeps the paint catalogue: the whole of it comes as one file, later changes table by table. It is only read. */
@Injectable({ providedIn: 'root' })
export class ProductCatalogService extends BaseLocalModelService<PaintingSystem> {
  private readonly download = inject(NativeHttp);
  private readonly files = inject(Files);
  private readonly http = inject(HttpNativeService);
  private readonly progress = inject(SynchronizationModalService);
  private readonly translation = inject(TranslationService);
  private readonly reads = inject(PersistentReads);
  private readonly users = inject(AuthenticatedUserService);
  private readonly utility = inject(UtilityService);

  readonly modelType = PaintingSystem;
  readonly tableAlias = 'painting_system';
  /** None so far. */
  migration: Migration | null = null;

  override getI18nModelName(): Promise<string> {
    return this.translation.translate('productCatalog.label');
  }

  /** As long as there is no catalogue here, every synchronisation tries to get one. Other models don't wait for it. */
  async synchronize(): Promise<void> {
    const user = await this.users.getAuthenticatedUserP();
    const key = (name: string) => `${user!.username}.synchronization.product-catalog.${name}`;
    let since = await this.storage.get<number>(key('date'));
    if (!since) {
      if (!(await this.takeWhole())) return;
      // The file may have been made some hours ago.
      since = dayjs(clock.now()).startOf('day').subtract(1, 'day').unix();
      await this.storage.set(key('date'), since);
    }
    const { migration } = this;
    const isDue = migration && (await this.storage.get(key('migration'))) !== migration.name;
    const start = await this.takeChanges(isDue ? migration.since : since - OVERLAP_SECONDS, key);
    if (migration) await this.storage.set(key('migration'), migration.name);
    await this.storage.set(key('date'), start);
    void this.progress.showStage(this, 'done');
  }

  private async takeWhole(): Promise<boolean> {
    const message = 'authentication.message.info.downloadingPC';
    void this.progress.setTotalProgressMessage({ model: await this.getI18nModelName(), message });
    const progress = (bytes: number, total: number) =>
      this.progress.setData({ paginationText: total ? `${Math.floor((100 * bytes) / total)}%` : ' ' });
    try {
      const url = encodeURI(`${environment.productCatalog.baseUrl}/export/sqlite`);
      await this.reads.read(url, () => this.download.download({ url, path: FILE, progress }));
      await this.databaseService.takeTables(await this.files.read(FILE), CATALOGUE_TABLES);
      this.tellScreens(CATALOGUE_TABLES);
      this.utility.endNotices([NOT_LOADED]);
      return true;
    } catch (error) {
      const logId = await this.logger.error('Error downloading Product Catalog database', { section: SECTION, error });
      void this.utility.presentErrorToast({ key: NOT_LOADED, options: { logId } });
      return false;
    } finally {
      this.progress.setData({ paginationText: ' ' });
      await this.files.remove(FILE).catch(() => undefined);
    }
  }

  /** Resolves to when the run began, by the back end's clock: the next one starts there. */
  private async takeChanges(since: number, key: (name: string) => string): Promise<number> {
    void this.progress.showStage(this, 'updateLocal');
    const starts: number[] = [];
    for (const { table } of CHANGING_TABLES) {
      const { name } = tableInfo(table);
      // The file with the whole catalogue lacks what has ended. What the changes lack, too, is asked for once.
      const lacks = (await this.missing(name)) !== ((await this.storage.get(key(`missing.${name}`))) ?? NONE);
      starts.push(await this.takeTable(name, new Date(lacks ? 0 : since * 1000).toISOString()));
      if (lacks) await this.storage.set(key(`missing.${name}`), await this.missing(name));
    }
    this.tellScreens(CHANGING_TABLES);
    return starts[0];
  }

  /** The ids that specifications name and the catalogue here does not have, as a JSON list. */
  private async missing(table: string): Promise<string> {
    if (!NAMED[table]) return NONE;
    const sql = `SELECT json_group_array(id) FROM (${NAMED[table]} EXCEPT SELECT id FROM ${table}) WHERE id > 0`;
    return (await columnValues<string>(this.databaseService, { sql }))[0];
  }

  private async takeTable(name: string, since: string): Promise<number> {
    const url = `${environment.productCatalog.baseUrl}/changes/${name}`;
    const { data, headers } = await this.reads.read(url, () => this.http.get(url, { since }));
    const rows = await StagedRows.begin(this.databaseService, { table: name });
    try {
      // A list may come bare.
      const text = data.trimStart().startsWith('[') ? `{"data":${data}}` : data || '{"data":[]}';
      if (!(await rows.receive(text))) throw unreadable(url);
      await rows.unpack();
      await rows.merge(DateTimeHelper.utcSqlDateTimeString());
      const removal = { sql: `DELETE FROM ${name} WHERE deleted_at IS NOT NULL` };
      if (!NAMED[name]) await write(this.databaseService, [removal]);
    } finally {
      await rows.end();
    }
    return Math.floor((Date.parse(headers['date'] ?? '') || clock.now()) / 1000);
  }

  private tellScreens(types: readonly EntityClass[]): void {
    const names = types.map(({ table }) => tableInfo(table).name);
    this.viewUpdateService.wrote(Object.fromEntries(names.map((name) => [name, []])));
  }
}
