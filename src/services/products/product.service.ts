import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { PricelistStatus } from '../../database/entities/products/pricelist';
import { Product, ProductSegment, ProductStatus } from '../../database/entities/products/product';
import { spellings } from '../../database/like';
import { NOT_DELETED, where, whereCondition, type WhereGroup } from '../../database/where-query';
import { BaseValidityModelService, validToday } from '../../sync/base-validity-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule } from '../../sync/remote-query';
import { PricelistService } from './pricelist.service';

/** What a product picker has chosen. */
export interface ProductSearch {
  productSearchTerm?: string;
  productFilterIds?: number[] | null;
  productColorId?: number | null;
  storeTypeId?: number | null;
}

/** The products that are found, and what can still be chosen among them. */
export interface FoundProducts {
  productIds: number[];
  filterIds: number[];
  colorIds: number[];
}

/** Products, filters and colours in one list, each with the name of its kind. A choice that was not made is null. */
const search = (offered: string) => `
  WITH found AS MATERIALIZED (
    SELECT DISTINCT id FROM (SELECT value AS spelling FROM json_each(?1)) CROSS JOIN products AS product
    WHERE id IS NOT NULL AND (name LIKE spelling OR native_name LIKE spelling)
      AND (?2 IS NULL OR id IN (SELECT product_id FROM product_product_filters
        WHERE product_filter_id IN (SELECT value FROM json_each(?2))))
      AND (?3 IS NULL OR id IN (SELECT product_id FROM product_product_colors WHERE product_color_id = ?3))
      AND (?4 IS NULL OR id IN (SELECT product_id FROM product_store_types WHERE store_type_id = ?4))
      AND ${offered})
  SELECT 'productIds', id FROM found
  UNION ALL SELECT DISTINCT 'filterIds', product_filter_id FROM product_product_filters
    WHERE product_id IN found AND (?2 IS NULL OR product_filter_id IN (SELECT value FROM json_each(?2)))
  UNION ALL SELECT DISTINCT 'colorIds', product_color_id FROM product_product_colors
    WHERE product_id IN found AND (?3 IS NULL OR product_color_id = ?3)`;

/** Those of which orders take products today or will, and those of survey questions. */
export const PRICELISTS =
  `SELECT id FROM pricelists WHERE type_id = ${ProductSegment.SFA_APP} AND status_id <> ${PricelistStatus.INACTIVE} ` +
  "AND deleted_at IS NULL AND ifnull(nullif(valid_to, ''), ?1) >= ?1 " +
  'UNION SELECT pricelist_id FROM survey_questions WHERE pricelist_id IS NOT NULL';

@Injectable({ providedIn: 'root' })
export class ProductService extends BaseValidityModelService<Product> {
  private readonly appState = inject(AppStateService);
  private readonly pricelistService = inject(PricelistService);

  readonly modelType = Product;
  readonly tableAlias: string = 'product';
  readonly modelApiPath = 'products';
  readonly modelStorageKey: string = 'products';
  override readonly readPath: string = 'mobile-app/my-products';
  override readonly limit: number = 1000;
  override readonly appends: string[] | undefined = ['false'];
  protected override readonly isNamedElsewhere = true;
  protected override readonly notAdded = `status_id = ${ProductStatus.INACTIVE}`;

  /** Inactive products stay here, as do those of old price lists: orders and answers show their names. */
  override async offered(): Promise<WhereGroup> {
    const rules = [
      NOT_DELETED,
      where('status_id', '!=', ProductStatus.INACTIVE),
      where('pricelist_id', 'not in', await this.pricelistService.findClosedIds()),
      validToday(),
    ];
    return { condition: 'AND', rules };
  }

  /**
   * Orders offer the products of one price list, and survey questions those of their own. The next list is read ahead, or its
   * first morning without a network would have nothing to sell.
   */
  protected override async parents(): Promise<ParentRows | undefined> {
    const { name } = await firstValueFrom(this.appState.appInfo$);
    const pricelist = name === AppName.SFA ? await this.pricelistService.findSfaPricelist() : null;
    if (!pricelist) return undefined;
    return { field: 'pricelist_id', ids: PRICELISTS, values: [DateTimeHelper.utcSqlDateString()] };
  }

  /** Only a first read leaves inactive products out. Later ones bring them, or nobody here would learn that they are. */
  protected override async window(since: string) {
    const isFirst = await this.isFirstRead(since);
    const active = rule('status_id', 'not_equal', ProductStatus.INACTIVE);
    return and(changedSince(since), ...(isFirst ? [active] : []));
  }

  /** Whether the back end still has them matters only of those that are offered: the others are the catalogues of years. */
  protected override async removeGone(ids: number[]): Promise<void> {
    const offered = new Set((await this.findLocalP({}, [], ['id'])).map(({ id }) => id));
    await super.removeGone(ids.filter((id) => offered.has(id)));
  }

  /** The products offered by their text and by what was chosen so far. */
  async getProductFilters({
    productSearchTerm = '',
    productFilterIds,
    productColorId,
    storeTypeId,
  }: ProductSearch): Promise<FoundProducts> {
    const filters = productFilterIds?.length ? JSON.stringify(productFilterIds) : null;
    const offered = whereCondition(this.getRepository().scope(), await this.offered());
    const rows = await this.databaseService.rows({
      sql: search(offered.sql),
      values: [
        JSON.stringify(spellings(`%${productSearchTerm}%`)),
        filters,
        productColorId ?? null,
        storeTypeId ?? null,
        ...offered.values,
      ],
    });
    const found: FoundProducts = { productIds: [], filterIds: [], colorIds: [] };
    for (const [kind, id] of rows) found[kind as keyof FoundProducts].push(id as number);
    return found;
  }
}
