import { Directive } from '@angular/core';
import type { JoinRelation, WhereQuery } from '../../database/where-query';
import { pagedList, type ListSource } from '../lists/paged-list';
import { BaseDetailPage } from './base-detail.page';

/**
 * Base of a screen that is one list. The subclass names the service, the query, joins and search columns, in the fields
 * or by overriding what reads them; its template shows `list` in `app-paged-list`, which also says when to read.
 */
@Directive()
export abstract class BaseListPage<Row extends object> extends BaseDetailPage {
  protected abstract readonly dataSetService: ListSource<Row>;
  protected whereQuery?: WhereQuery;
  protected relations: JoinRelation[] = [];
  protected dataSetLimit = 20;
  protected searchPropertyName = 'name';
  protected searchPropertyNames: string[] = [];
  protected uses_wild_card_searches = false;

  readonly list = pagedList<Row>({
    service: () => this.dataSetService,
    where: () => this.getWhereQuery(),
    relations: () => this.getRelations(),
    searchColumns: () => this.getSearchColumns(),
    wildcards: () => this.uses_wild_card_searches,
    limit: () => this.dataSetLimit,
    prepare: (rows) => this.prepareRows(rows),
  });
  readonly dataSet = this.list.rows;
  readonly total = this.list.total;

  /** A list follows the writes to its table, and needs no news of a finished synchronisation. */
  override ionViewWillEnter(): void {}

  /** Reads the first page, as after a change of the query, or without `reset` the next one. */
  loadDataSet(reset = true): Promise<void> {
    return reset ? this.list.load() : this.list.loadMore();
  }

  getWhereQuery(): WhereQuery | undefined {
    return this.whereQuery;
  }

  getRelations(): JoinRelation[] {
    return this.relations;
  }

  getSearchPropertyName(): string {
    return this.searchPropertyName;
  }

  getSearchPropertyNames(): string[] {
    return this.searchPropertyNames;
  }

  /** Completes the rows of a page with what no join can bring. */
  protected prepareRows(rows: Row[]): Row[] | Promise<Row[]> {
    return rows;
  }

  protected getSearchColumns(): string[] {
    return ['id', this.getSearchPropertyName(), ...this.getSearchPropertyNames()].filter(Boolean);
  }
}
