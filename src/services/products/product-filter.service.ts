import { Injectable } from '@angular/core';
import { ProductFilter } from '../../database/entities/products/product-filter';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED, type WhereGroup, type WhereRule } from '../../database/where-query';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';
import { filtersBelow, filterTree, type FilterTree } from './filter-tree';

const BY_NAME = { sort: 'name' };

/** The filters by which products are found: a tree under each root filter. */
@Injectable({ providedIn: 'root' })
export class ProductFilterService extends BaseValidityModelService<ProductFilter> {
  readonly modelType = ProductFilter;
  readonly tableAlias = 'product_filter';
  readonly modelApiPath = 'product-filters';
  readonly modelStorageKey = 'product-filters';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  protected override window(since: string, user: User) {
    return and(rule('country_id', 'equal', user.country_id), changedSince(since));
  }

  /** The filters right under one, by name; without an id the root filters. */
  findFilterChildren(filterId?: number | null): Promise<ProductFilter[]> {
    return this.findLocalWhereP({
      condition: 'AND',
      rules: [NOT_DELETED, this.getParentRules(filterId)],
      orderBy: BY_NAME,
    });
  }

  /** What holds for the filters right under one, or for the root filters. */
  getParentRules(filterId?: number | null): WhereRule | WhereGroup {
    const under = (value: number | null) => ({ property: 'parent_id', operator: '=', value });
    return filterId ? under(filterId) : { condition: 'OR', rules: [under(0), under(null)] };
  }

  /** The tree under a root filter; nothing for any other. It is read each time, so it is never older than its table. */
  async getRootFilterMetaData({ filterId }: { filterId: number }): Promise<FilterTree | null> {
    const selection = ['id', 'parent_id'];
    const filters = await this.findLocalWhereP({ condition: 'AND', rules: [NOT_DELETED], orderBy: BY_NAME, selection });
    const isRoot = filters.some(({ id, parent_id }) => id === filterId && !parent_id);
    return isRoot ? filterTree(filterId, filters) : null;
  }

  /** The ids of a filter and of all filters below it. */
  getFilterTree({ filterId, graph }: { filterId: number; graph: FilterTree['graph'] }): number[] {
    return filtersBelow(filterId, graph);
  }
}
