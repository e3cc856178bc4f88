import { Injectable, inject } from '@angular/core';
import { getTableName } from 'drizzle-orm';
import { filter } from 'rxjs';
import { EventsService } from '../core/events.service';
import { LoggerService } from '../core/logger.service';
import { StateStore } from '../core/state-store';
import { TranslationService } from '../core/translation.service';
import { WriteLock, closedError, type Changes, type Connection, type Statement } from './connection';
import { DatabaseError } from './database-error';
import { QueueJob } from './entities/system/queue-job';
import type { EntityClass, PlainEntity } from './entity';
import { LocalTable } from './local-table';
import { creation, newSchema, upgradeSchema } from './schema';
import { tableInfo, type ColumnValue } from './table-info';
import { TABLE_DISPLAY_NAMES } from './table-names';
import { ENTITY_CLASSES } from './tables';
import { UserFiles, type OpenFile } from './user-files';

const TABLES = ENTITY_CLASSES.map(({ table }) => table);

/**
 * Owns the one connection to the logged user's database. Everybody shares it, so what reads and then writes
 * runs under `exclusive`.
 */
@Injectable({ providedIn: 'root' })
export class DatabaseService extends StateStore<{ isOpen: boolean }> implements Connection {
  private readonly files = inject(UserFiles);
  private readonly logger = inject(LoggerService);
  private readonly events = inject(EventsService);
  private readonly translation = inject(TranslationService);
  private readonly openedBefore = new Set<string>();
  private lock = new WriteLock();
  private file?: OpenFile;
  private username = '';

  /**
   * The open file was empty before. What is kept elsewhere about its rows, such as the dates of synchronisations, no
   * longer holds.
   */
  isNew = false;

  /** Emits true once the database is open. */
  readonly isOpen$ = this.select(({ isOpen }) => isOpen).pipe(filter(Boolean));

  constructor() {
    super({ isOpen: false });
  }

  /**
   * Prepares the opening of a database while the user still types his name and password. In small steps, or his typing
   * would have to wait.
   */
  async prepare(): Promise<void> {
    this.files.prepare();
    for (const [i, table] of TABLES.entries()) {
      creation(table);
      if (i % 10 === 0) await new Promise((resolve) => setTimeout(resolve));
    }
    this.files.prepareNewFile(newSchema(TABLES));
  }

  /** Opens the user's database, creating or upgrading its tables. A failure leaves everything as it was. */
  async openDatabase(username: string): Promise<void> {
    if (this.file && this.username === username) return;
    if (this.file) await this.closeDatabaseP();
    const file = await this.files.open(username);
    try {
      this.isNew = (await upgradeSchema(file, TABLES)) || file.isNew;
      await checkJobs(file);
    } catch (error) {
      await file.close();
      throw error;
    }
    this.file = file;
    this.username = username;
    this.lock = new WriteLock();
    void this.files.keep().catch(() => undefined);
    if (!this.openedBefore.has(username)) this.events.publish('database:opened');
    this.openedBefore.add(username);
    void this.logger.debug({ section: 'open-database', databaseName: this.getDatabaseName() }, 'Database opened.');
    this.setState({ isOpen: true });
  }

  /** Waits for the writes under way. A failure is logged and goes no further. */
  async closeDatabaseP(): Promise<void> {
    const details = { section: 'close-database', databaseName: this.getDatabaseName() };
    try {
      await this.exclusive(async () => {
        await this.opened().close();
        this.file = undefined;
      });
      this.events.publish('database:closed');
      void this.logger.debug(details, 'Database closed.');
      this.setState({ isOpen: false });
    } catch (error) {
      void this.logger.error({ ...details, error: String(error) }, 'Database close fail.');
    }
  }

  /** Deletes the file of a user, else of the one whose database was last open. True only when it is gone. */
  async deleteDbFile({ section = 'delete-database-file', username = this.username } = {}): Promise<boolean> {
    if (!username || this.file) return false;
    const deleted = await this.files.delete(username);
    const details = { section, databaseFileName: this.getDatabaseName() };
    void this.logger.debug(details, deleted ? 'DB file deleted' : 'DB file NOT deleted');
    return deleted;
  }

  /** The whole database as one file, every saved change included. */
  exportDatabase(): Promise<Uint8Array> {
    return this.exclusive(() => this.opened().export());
  }

  /** Takes all rows of some tables from the file of another database. What was in them here goes. */
  takeTables(file: Blob, types: readonly EntityClass[]): Promise<void> {
    const tables = types.map(({ table }) => tableInfo(table));
    const taken = tables.map(({ name, columns }) => ({ name, columns: columns.map((column) => column.name) }));
    return this.exclusive(() => this.opened().take(file, taken));
  }

  userNames(): Promise<string[]> {
    return this.files.userNames();
  }

  isConnected(): boolean {
    return !!this.file;
  }

  getDatabaseName(): string {
    return this.username && `brisacrm.${this.username}.sqlite`;
  }

  getRepository<Entity extends PlainEntity>(type: EntityClass<Entity>, alias?: string): LocalTable<Entity> {
    return new LocalTable(this, type, alias ?? getTableName(type.table));
  }

  getTableDisplayName(table: string): string | undefined {
    return TABLE_DISPLAY_NAMES[table];
  }

  geI18nTableName(type: EntityClass): Promise<string> {
    return this.translation.translate(`models.${getTableName(type.table)}`);
  }

  async rows(statement: Statement): Promise<ColumnValue[][]> {
    return this.opened().rows(statement);
  }

  async run(statements: Statement[]): Promise<Changes> {
    return this.opened().run(statements);
  }

  exclusive<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.lock.run(work);
  }

  private opened(): OpenFile {
    if (!this.file) throw closedError();
    return this.file;
  }
}

/** Without the stored jobs no edit would ever leave, while everything else seems to work. */
async function checkJobs(file: OpenFile): Promise<void> {
  const jobs = getTableName(QueueJob.table);
  const [[found]] = await file.rows({ sql: 'SELECT * FROM pragma_quick_check(?)', values: [jobs] });
  if (found !== 'ok') throw new DatabaseError('damaged', `The table ${jobs} cannot be read: ${found}`);
}
