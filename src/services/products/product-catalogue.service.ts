import { Injectable } from '@angular/core';
import { ProductColor, ProductProductColor } from '../../database/entities/products/product-color';
import { ProductProductFilter } from '../../database/entities/products/product-filter';
import { ProductGroup, ProductProductGroup } from '../../database/entities/products/product-group';
import { ProductStoreType } from '../../database/entities/products/product-store-type';
import { UnitType } from '../../database/entities/products/unit-type';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';

/** Links have no country of their own: that of whoever owns the linked record counts. */
function ofCountry(relation: string, table: string, { country_id }: User): RemoteQuery {
  const field = `${relation}.owner.country_id`;
  const inCountry = { ...rule(field, 'equal', country_id), id: 'country_id', input: 'select' as const };
  const owner = { ...and(inCountry), relation: { name: 'owner', table: 'users' } };
  return and({ ...and(owner), relation: { name: relation, table } });
}

@Injectable({ providedIn: 'root' })
export class ProductProductFilterService extends BaseValidityModelService<ProductProductFilter> {
  readonly modelType = ProductProductFilter;
  readonly tableAlias = 'product_product_filter';
  readonly modelApiPath = 'product-product-filters';
  readonly modelStorageKey = 'product-product-filters';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  protected override window(since: string, user: User) {
    return and(ofCountry('productFilter', 'product_filters', user), changedSince(since));
  }
}

@Injectable({ providedIn: 'root' })
export class ProductColorService extends BaseValidityModelService<ProductColor> {
  readonly modelType = ProductColor;
  readonly tableAlias = 'product_color';
  readonly modelApiPath = 'product-colors';
  readonly modelStorageKey = 'product-color';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  protected override window(since: string, user: User) {
    return and(rule('country_id', 'equal', user.country_id), changedSince(since));
  }
}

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
}

@Injectable({ providedIn: 'root' })
export class ProductGroupService extends BaseValidityModelService<ProductGroup> {
  readonly modelType = ProductGroup;
  readonly tableAlias = 'product_group';
  readonly modelApiPath = 'product-groups';
  readonly modelStorageKey = 'product-groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}

@Injectable({ providedIn: 'root' })
export class ProductProductGroupService extends BaseRemoteModelService<ProductProductGroup> {
  readonly modelType = ProductProductGroup;
  readonly tableAlias = 'product_product_group';
  readonly modelApiPath = 'product-product-groups';
  readonly modelStorageKey = 'product-product-groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}

/** The types of stores that a product may be sold in. */
@Injectable({ providedIn: 'root' })
export class ProductStoreTypeService extends BaseRemoteModelService<ProductStoreType> {
  readonly modelType = ProductStoreType;
  readonly tableAlias = 'product_store_types';
  readonly modelApiPath = 'product-store-types';
  readonly modelStorageKey = 'product-store-type';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}

@Injectable({ providedIn: 'root' })
export class UnitTypeService extends BaseRemoteModelService<UnitType> {
  readonly modelType = UnitType;
  readonly tableAlias = 'unit_type';
  readonly modelApiPath = 'unit-types';
  readonly modelStorageKey = 'unit-types';
}
