import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { environment } from '../../core/environment';
import { HttpNativeService } from '../../core/http-native.service';
import { TranslationService } from '../../core/translation.service';
import { UtilityService } from '../../core/utility.service';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { write } from '../../database/connection';
import { PaintingSystem } from '../../database/entities/specifications/painting-system';
import type { EntityClass } from '../../database/entity';
import { tableInfo } from '../../database/table-info';
import { Files } from '../../platform/files';
import { NativeHttp } from '../../platform/native-http';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { unreadable } from '../../sync/remote-api.service';
import { StagedRows } from '../../sync/staged-rows';
import { SynchronizationModalService } from '../../sync/synchronization-modal.service';
import { CATALOGUE_TABLES, CHANGING_TABLES } from './catalogue-tables';

const SECTION = 'product-catalog';
const NOT_LOADED = 'productCatalog.message.error.download';
const FILE = 'product-catalogue.sqlite';
/** Rows may still have been written with an earlier time when the last run began. */
const OVERLAP_SECONDS = 60;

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
  private readonly users = inject(AuthenticatedUserService);
  private readonly utility = inject(UtilityService);

  readonly modelType = PaintingSystem;
  readonly tableAlias = 'painting_system';
  /** None in this version. */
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
    const start = await this.takeChanges(isDue ? migration.since : since - OVERLAP_SECONDS);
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
      await this.download.download({ url, path: FILE, progress });
      await this.databaseService.takeTables(await this.files.read(FILE), CATALOGUE_TABLES);
      this.tellScreens(CATALOGUE_TABLES);
      this.utility.endNotices(NOT_LOADED);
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
  private async takeChanges(since: number): Promise<number> {
    void this.progress.showStage(this, 'updateLocal');
    const starts: number[] = [];
    for (const type of CHANGING_TABLES) starts.push(await this.takeTable(type, new Date(since * 1000).toISOString()));
    this.tellScreens(CHANGING_TABLES);
    return starts[0];
  }

  private async takeTable({ table }: EntityClass, since: string): Promise<number> {
    const { name } = tableInfo(table);
    const url = `${environment.productCatalog.baseUrl}/changes/${name}`;
    const { data, headers } = await this.http.get(url, { since });
    const rows = await StagedRows.begin(this.databaseService, { table: name });
    try {
      // A list may come bare.
      const text = data.trimStart().startsWith('[') ? `{"data":${data}}` : data || '{"data":[]}';
      if (!(await rows.receive(text))) throw unreadable(url);
      await rows.unpack();
      await rows.merge(DateTimeHelper.utcSqlDateTimeString());
      const removal = { sql: `DELETE FROM ${name} WHERE deleted_at IS NOT NULL` };
      await write(this.databaseService, [removal]);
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
