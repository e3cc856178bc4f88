import { inject } from '@angular/core';
import { DateTimeHelper } from '../core/date-time-helper';
import { LoggerService } from '../core/logger.service';
import { KeyValueStore } from '../platform/key-value-store';
import { DatabaseService } from './database.service';
import type { EntityClass, PlainEntity } from './entity';
import { LocalTable } from './local-table';
import type { ColumnValue } from './table-info';
import { ViewUpdateService, type UuidsMap } from './view-update.service';
import { objectCondition, type Condition, type JoinRelation, type WhereObject, type WhereQuery } from './where-query';

const LIVE: WhereObject = { deleted_at: null };

/**
 * Base of the service of one table: reads and writes its rows on the device and tells the screens of every write.
 * A subclass names its entity class and the alias of its table in queries.
 */
export abstract class BaseLocalModelService<Entity extends PlainEntity & { uuid?: string }> {
  protected readonly logger = inject(LoggerService);
  protected readonly databaseService = inject(DatabaseService);
  protected readonly storage = inject(KeyValueStore);
  protected readonly viewUpdateService = inject(ViewUpdateService);

  abstract readonly modelType: EntityClass<Entity>;
  abstract readonly tableAlias: string;

  private repository?: LocalTable<Entity>;

  getRepository(): LocalTable<Entity> {
    return (this.repository ??= new LocalTable(this.databaseService, this.modelType, this.tableAlias));
  }

  getTableName(): string {
    return this.getRepository().info.name;
  }

  getTableAlias(): string {
    return this.tableAlias;
  }

  getI18nModelName(): Promise<string> {
    return this.databaseService.geI18nTableName(this.modelType);
  }

  /** The name in logs; a few tables have none. */
  getModelClassName(): string | undefined {
    return this.databaseService.getTableDisplayName(this.getTableName());
  }

  async findOneLocalP(where: WhereObject | Condition = LIVE, relations: JoinRelation[] = []): Promise<Entity | null> {
    return this.getRepository().findOne(where, relations);
  }

  async findLocalP(
    where: WhereObject | Condition = LIVE,
    relations: JoinRelation[] = [],
    selection: string[] = [],
  ): Promise<Entity[]> {
    return this.getRepository().find(where, relations, selection);
  }

  async findLocalWhereP(whereQuery: WhereQuery, relations: JoinRelation[] = []): Promise<Entity[]> {
    return this.getRepository().findWhere(whereQuery, relations);
  }

  async countWhereP(whereQuery: WhereQuery | null = null, relations: JoinRelation[] = []): Promise<number> {
    return this.getRepository().count(whereQuery, relations);
  }

  /** A where object as a condition that a caller extends. */
  parseJSONToQuery({ params }: { params: WhereObject }): Condition | undefined {
    return Object.keys(params).length ? objectCondition(this.getRepository().scope(), params) : undefined;
  }

  async upsertLocalP(model: object[]): Promise<Entity[]>;
  async upsertLocalP(model: object): Promise<Entity>;
  async upsertLocalP(models: object | object[]): Promise<Entity | Entity[]> {
    const saved = await this.saveHere(Array.isArray(models) ? models : [models]);
    this.notifyUpdatedData(saved);
    return Array.isArray(models) ? saved : saved[0];
  }

  /** The rows of every save pass here, under whichever name it was called. */
  protected saveHere(records: object[]): Promise<Entity[]> {
    return this.getRepository().save(records);
  }

  /** Sets columns of one row without reading it; the row counts as changed here. */
  async updateLocal(uuid: string, changes: Record<string, unknown>): Promise<boolean> {
    const table = this.getTableName();
    const found = (await this.getRepository().update(uuid, changes)) > 0;
    if (found) void this.logger.debug({ uuid, new: changes, table }, 'Update model');
    else void this.logger.warn({ table, uuid, model: changes }, 'Model not found.');
    return found;
  }

  /** Removes rows from the device at once, whether the back end knows them or not. */
  async deleteLocalP(models: Entity | Entity[]): Promise<void> {
    const keys = this.keysOf(models);
    await this.getRepository().remove(keys);
    this.reportDeletion('Deleted local rows', keys);
  }

  /**
   * The rule for deletions: a row that the back end may know is marked, so that the deletion can be sent; one that
   * never left is removed. What is stored decides, since the caller's copy may be older than a push.
   */
  async deleteP(models: Entity | Entity[] | null | undefined): Promise<void> {
    const keys = this.keysOf(models);
    if (!keys.length) return;
    await this.getRepository().markOrRemove(keys);
    this.reportDeletion('Deleted rows', keys);
  }

  async softDeleteLocalP(models: Entity | Entity[]): Promise<void> {
    const deleted_at = DateTimeHelper.utcSqlDateTimeString();
    await this.upsertLocalP(this.keysOf(models).map((uuid) => ({ uuid, deleted_at })));
  }

  private keysOf(models: Entity | Entity[] | null | undefined): ColumnValue[] {
    const { key } = this.getRepository().info;
    return ([models ?? []].flat() as Record<string, ColumnValue>[]).map((model) => model[key]);
  }

  private reportDeletion(message: string, keys: ColumnValue[]): void {
    const model = this.getModelClassName();
    void this.logger.debug({ section: 'delete-local', model, amount: keys.length, uuid: keys }, message);
    this.notifyUpdatedData(keys.map((uuid) => ({ uuid: String(uuid) })));
  }

  /** Tells the screens which rows were written. */
  notifyUpdatedData(models: { uuid?: string }[]): void {
    const table = this.getTableName();
    const uuidsMap: UuidsMap = {};
    for (const { uuid } of models) uuidsMap[uuid || table] = table;
    this.viewUpdateService.setUUidsMap({ uuidsMap });
  }
}
