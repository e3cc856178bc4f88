import { Injectable } from '@angular/core';
import { Pricelist, PricelistStatus } from '../../database/entities/products/pricelist';
import { ProductSegment } from '../../database/entities/products/product';
import { NOT_DELETED } from '../../database/where-query';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';

@Injectable({ providedIn: 'root' })
export class PricelistService extends BaseValidityModelService<Pricelist> {
  readonly modelType = Pricelist;
  readonly tableAlias = 'pricelist';
  readonly modelApiPath = 'pricelists';
  readonly modelStorageKey = 'pricelists';
  override readonly limit = 200;

  /**
   * Only a first read leaves inactive price lists out. Later ones bring them, or new orders would go on using them. They
   * stay here, as orders that were taken with them still show their names.
   */
  protected override async window(since: string) {
    const isFirst = await this.dates.isFirstRead(this.modelStorageKey, since);
    const active = rule('status_id', 'not_equal', PricelistStatus.INACTIVE);
    return and(...(isFirst ? [active] : []), changedSince(since));
  }

  /** The price list that orders are created with and whose products they offer. */
  async findSfaPricelist(): Promise<Pricelist | null> {
    const rules = [
      NOT_DELETED,
      { property: 'type_id', operator: '=', value: ProductSegment.SFA_APP },
      { property: 'status_id', operator: '!=', value: PricelistStatus.INACTIVE },
    ];
    return (await this.findLocalWhereP({ condition: 'AND', rules, limit: 1 }))[0] ?? null;
  }
}
