import { Injectable } from '@angular/core';
import { Product } from '../../database/entities/products/product';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** The products that surveys in stores ask for. They are only read. */
@Injectable({ providedIn: 'root' })
export class VisitInstoreProductsService extends BaseRemoteModelService<Product> {
  readonly modelType = Product;
  readonly tableAlias = 'product';
  readonly modelApiPath = 'products';
  readonly modelStorageKey = 'visit-instore-products';

  protected override parents(): ParentRows {
    const asked = (items: string) =>
      `SELECT product_id AS id FROM ${items} WHERE product_id IS NOT NULL AND deleted_at IS NULL`;
    return { field: 'id', ids: `${asked('distribution_survey_items')} UNION ${asked('pricing_survey_items')}` };
  }
}
