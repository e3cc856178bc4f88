import { Directive } from '@angular/core';
import type { WhereQuery } from '../../database/where-query';
import { BaseListPage } from './base-list.page';

/** Base of a list whose query changes while it is open. Its search looks into `searchPropertyNames` only. */
@Directive()
export abstract class PagedListBase<Row extends object> extends BaseListPage<Row> {
  setWhere(where: WhereQuery): Promise<void> {
    this.whereQuery = where;
    return this.loadFirstPage();
  }

  loadFirstPage(): Promise<void> {
    return this.list.load();
  }

  protected override getSearchColumns(): string[] {
    return this.getSearchPropertyNames();
  }
}
