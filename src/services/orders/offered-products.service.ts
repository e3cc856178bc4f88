import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import type { ProductFilter } from '../../database/entities/products/product-filter';
import type { ColumnValue } from '../../database/table-info';
import { NOT_DELETED } from '../../database/where-query';
import { filtersBelow, filterTree } from '../products/filter-tree';
import { ProductFilterService } from '../products/product-filter.service';
import { ProductService } from '../products/product.service';

/** How the user narrows the products that an order offers. */
export interface ProductNarrowing {
  term: string;
  /** The one chosen last on the way down the tree of filters. */
  filterId?: number | null;
  colorId?: number | null;
  /** Only what this account ordered lately. */
  orderedBy?: number | null;
  /** Only products that belong to no filter of the tree. */
  unfiltered?: boolean;
  /** Only what stores of this type sell. */
  storeTypeId?: number | null;
}

export interface OfferedProducts {
  /** A product that is offered stands in each of these lists of ids. */
  idLists: number[][];
  /** The next filters on the way down that lead to a match. */
  filters: ProductFilter[];
  /** The colours of what matches. */
  colorIds: number[];
}

const MONTHS_BACK = 3;

/** A link to no filter has the id 0. */
const UNFILTERED =
  'SELECT id FROM products WHERE id IS NOT NULL AND ' +
  'id NOT IN (SELECT product_id FROM product_product_filters WHERE product_filter_id <> 0)';
const IN_STORES = 'SELECT product_id FROM product_store_types WHERE store_type_id = ?';
/** Orders that the back end has. */
const ORDERED =
  'SELECT DISTINCT line.product_id FROM direct_orders AS o ' +
  'JOIN direct_order_products AS line ON line.direct_order_uuid = o.uuid ' +
  'WHERE o.account_id = ? AND o.id IS NOT NULL AND o.deleted_at IS NULL AND o.updated_at BETWEEN ? AND ?';

/** Finds the products that an order can take. */
@Injectable({ providedIn: 'root' })
export class OfferedProductsService {
  private readonly database = inject(DatabaseService);
  private readonly filters = inject(ProductFilterService);
  private readonly products = inject(ProductService);

  async find(narrowing: ProductNarrowing): Promise<OfferedProducts> {
    const { term, filterId, colorId, orderedBy, unfiltered, storeTypeId } = narrowing;
    const selection = ['uuid', 'id', 'parent_id', 'name'];
    const filters = await this.filters.findLocalWhereP({
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'name' },
      selection,
    });
    // The root filters get 0 as their parent, which makes one tree of all.
    const tree = filterTree(
      0,
      filters.map(({ id, parent_id }) => ({ id, parent_id: parent_id ?? 0 })),
    );
    const { productIds, filterIds, colorIds } = await this.products.getProductFilters({
      productSearchTerm: term,
      productFilterIds: filterId ? filtersBelow(filterId, tree.graph) : null,
      productColorId: colorId,
      storeTypeId,
    });
    const leading = new Set(filterIds.flatMap((id) => tree.parentPaths[id] ?? []));
    const next = new Set((tree.graph[filterId ?? 0] ?? []).filter((id) => !leading.size || leading.has(id)));

    return {
      idLists: [
        ...(filterId || colorId ? [productIds] : []),
        ...(orderedBy ? [await this.recentlyOrdered(orderedBy)] : []),
        ...(unfiltered ? [await this.ids(UNFILTERED)] : []),
        ...(storeTypeId ? [await this.ids(IN_STORES, storeTypeId)] : []),
      ],
      filters: filters.filter(({ id }) => next.has(id!)),
      colorIds,
    };
  }

  /** Whether some products are beyond the reach of the filters. */
  async hasUnfiltered(storeTypeId?: number | null): Promise<boolean> {
    const inStores = storeTypeId ? ` AND id IN (${IN_STORES})` : '';
    const where = { sql: `product.id IN (${UNFILTERED}${inStores})`, values: storeTypeId ? [storeTypeId] : [] };
    return !!(await this.products.findOneLocalP(where));
  }

  private recentlyOrdered(accountId: number): Promise<number[]> {
    const today = DateTimeHelper.utcSqlDateString();
    const since = dayjs.utc(today).subtract(MONTHS_BACK, 'month').format('YYYY-MM-DD');
    return this.ids(ORDERED, accountId, `${since} 00:00:00`, `${today} 23:59:59`);
  }

  private ids(sql: string, ...values: ColumnValue[]): Promise<number[]> {
    return columnValues<number>(this.database, { sql, values });
  }
}
