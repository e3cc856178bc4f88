import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { write } from '../../database/connection';
import { Product, ProductStatus } from '../../database/entities/products/product';
import { spellings } from '../../database/like';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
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
const SEARCH = `
  WITH found AS MATERIALIZED (
    SELECT DISTINCT id FROM (SELECT value AS spelling FROM json_each(?1)) CROSS JOIN products
    WHERE id IS NOT NULL AND (name LIKE spelling OR native_name LIKE spelling)
      AND (?2 IS NULL OR id IN (SELECT product_id FROM product_product_filters
        WHERE product_filter_id IN (SELECT value FROM json_each(?2))))
      AND (?3 IS NULL OR id IN (SELECT product_id FROM product_product_colors WHERE product_color_id = ?3))
      AND (?4 IS NULL OR id IN (SELECT product_id FROM product_store_types WHERE store_type_id = ?4)))
  SELECT 'productIds', id FROM found
  UNION ALL SELECT DISTINCT 'filterIds', product_filter_id FROM product_product_filters
    WHERE product_id IN found AND (?2 IS NULL OR product_filter_id IN (SELECT value FROM json_each(?2)))
  UNION ALL SELECT DISTINCT 'colorIds', product_color_id FROM product_product_colors
    WHERE product_id IN found AND (?3 IS NULL OR product_color_id = ?3)`;

const LINKS = ['product_product_groups', 'product_product_filters', 'product_product_colors'];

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
  protected override stays() {
    return [rule('status_id', 'not_equal', ProductStatus.INACTIVE)];
  }

  /** Orders offer the products of one price list, and survey questions those of their own. */
  protected override async parents(): Promise<ParentRows | undefined> {
    const { name } = await firstValueFrom(this.appState.appInfo$);
    const pricelist = name === AppName.SFA ? await this.pricelistService.findSfaPricelist() : null;
    if (!pricelist) return undefined;
    const ids = 'SELECT ? AS id UNION SELECT pricelist_id FROM survey_questions WHERE pricelist_id IS NOT NULL';
    return { field: 'pricelist_id', ids, values: [pricelist.id] };
  }

  /** Only a first read leaves inactive products out. Later ones bring them, or nobody here would learn that they are. */
  protected override async window(since: string) {
    const isFirst = await this.dates.isFirstRead(this.modelStorageKey, since);
    return and(changedSince(since), ...(isFirst ? this.stays() : []));
  }

  override async synchronizeOneWayP(): Promise<void> {
    const isFirst = !(await this.dates.latest(this.modelStorageKey));
    await super.synchronizeOneWayP();
    if (!isFirst) await this.deleteInactiveProducts();
  }

  /** Products by their text and by what was chosen so far, deleted ones too: the lists leave these out themselves. */
  async getProductFilters({
    productSearchTerm = '',
    productFilterIds,
    productColorId,
    storeTypeId,
  }: ProductSearch): Promise<FoundProducts> {
    const filters = productFilterIds?.length ? JSON.stringify(productFilterIds) : null;
    const rows = await this.databaseService.rows({
      sql: SEARCH,
      values: [
        JSON.stringify(spellings(`%${productSearchTerm}%`)),
        filters,
        productColorId ?? null,
        storeTypeId ?? null,
      ],
    });
    const found: FoundProducts = { productIds: [], filterIds: [], colorIds: [] };
    for (const [kind, id] of rows) found[kind as keyof FoundProducts].push(id as number);
    return found;
  }

  private async deleteInactiveProducts(): Promise<void> {
    const inactive = { status_id: ProductStatus.INACTIVE, deleted_at: null };
    const products = await this.findLocalP(inactive, [], ['uuid']);
    if (!products.length) return;
    const params = { section: 'full-sync', count: products.length };
    void this.logger.debug('Inactive products found. Deleting those.', params);
    await this.removeHere(products.map(({ uuid }) => uuid));
  }

  /** With a product go its groups, filters and colours. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    const gone = 'uuid IN (SELECT value FROM json_each(?))';
    const statements = [
      ...LINKS.map((table) => `DELETE FROM ${table} WHERE product_id IN (SELECT id FROM products WHERE ${gone})`),
      `DELETE FROM products WHERE ${gone}`,
    ].map((sql) => ({ sql, values: [JSON.stringify(uuids)] }));
    await write(this.databaseService, statements);
    this.viewUpdateService.wrote(Object.fromEntries(['products', ...LINKS].map((table) => [table, []])));
  }
}
