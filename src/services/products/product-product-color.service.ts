import { Injectable } from '@angular/core';
import { ProductProductColor } from '../../database/entities/products/product-color';
import type { User } from '../../database/entities/users/user';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince } from '../../sync/remote-query';
import { ofCountry } from './of-country';

@Injectable({ providedIn: 'root' })
export class ProductProductColorService extends BaseValidityModelService<ProductProductColor> {
  readonly modelType = ProductProductColor;
  readonly tableAlias = 'product_product_color';
  readonly modelApiPath = 'product-product-colors';
  readonly modelStorageKey = 'product-product-color';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  protected override window(since: string, user: User) {
    return and(ofCountry('product', 'products', user), changedSince(since));
  }

  /** The colours that a product comes in. */
  async findProductColorIdsByProduct({ productId }: { productId: number }): Promise<number[]> {
    const links = await this.findLocalP({ product_id: productId, deleted_at: null });
    return links.map(({ product_color_id }) => product_color_id);
  }

  /** In how many colours each of the products comes; those without any are missing. */
  async countColors(productIds: number[]): Promise<Map<number, number>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT product_id, count(*) FROM product_product_colors WHERE deleted_at IS NULL ' +
        'AND product_id IN (SELECT value FROM json_each(?)) GROUP BY product_id',
      values: [JSON.stringify(productIds)],
    });
    return new Map(rows as [number, number][]);
  }
}
