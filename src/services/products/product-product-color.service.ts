import { Injectable } from '@angular/core';
import { ProductProductColor } from '../../database/entities/products/product-color';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED } from '../../database/where-query';
import { BaseValidityModelService, validToday } from '../../sync/base-validity-model.service';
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
  protected override readonly findsGone = 'by ids';

  /** Links of deleted products are still there, but in no list. */
  protected override stays(user: User) {
    return [ofCountry('product', 'products', user)];
  }

  protected override window(since: string, user: User) {
    return and(...this.stays(user), changedSince(since));
  }

  /** The colours in which each of the products can be ordered today; those without any are missing. */
  async findColorIds(productIds: number[]): Promise<Map<number, number[]>> {
    const links = await this.findLocalWhereP(
      {
        condition: 'AND',
        rules: [
          NOT_DELETED,
          { property: 'product_id', operator: 'in', value: productIds },
          // A colour may have ended although its links have not.
          { property: 'color.deleted_at', operator: '=', value: null },
          validToday('color'),
        ],
      },
      [{ table: 'product_colors', alias: 'color', property: 'id', joinProperty: 'product_color_id' }],
    );
    const colors = new Map<number, number[]>();
    for (const { product_id: id, product_color_id: color } of links) colors.set(id, [...(colors.get(id) ?? []), color]);
    return colors;
  }

  async findProductColorIdsByProduct({ productId }: { productId: number }): Promise<number[]> {
    return (await this.findColorIds([productId])).get(productId) ?? [];
  }
}
