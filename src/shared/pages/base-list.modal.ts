import { Directive } from '@angular/core';
import type { WhereQuery } from '../../database/where-query';
import { closeOwnModal } from '../pickers/own-modal';
import { BaseListPage } from './base-list.page';

/** Base of a modal that is one list: what is not deleted, in the order of the search column. */
@Directive()
export abstract class BaseListModal<Row extends object, Result = Row> extends BaseListPage<Row> {
  readonly close = closeOwnModal<Result>();

  override getWhereQuery(): WhereQuery | undefined {
    return {
      condition: 'AND',
      rules: [{ property: 'deleted_at', operator: '=', value: null }],
      orderBy: { sort: this.getSearchPropertyName() },
      limit: this.dataSetLimit,
    };
  }

  dismiss(): void {
    this.close();
  }
}
