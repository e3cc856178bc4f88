import { Injectable } from '@angular/core';
import { Pricelist, PricelistStatus } from '../../database/entities/products/pricelist';
import { ProductSegment } from '../../database/entities/products/product';
import { NOT_DELETED, where, whereCondition, type WhereGroup, type WhereQuery } from '../../database/where-query';
import { BaseValidityModelService, validToday } from '../../sync/base-validity-model.service';
import { changedSince } from '../../sync/remote-query';

@Injectable({ providedIn: 'root' })
export class PricelistService extends BaseValidityModelService<Pricelist> {
  readonly modelType = Pricelist;
  readonly tableAlias = 'pricelist';
  readonly modelApiPath = 'pricelists';
  readonly modelStorageKey = 'pricelists';
  override readonly limit = 200;
  protected override readonly isNamedElsewhere = true;
  protected override readonly findsGone = 'by rows';

  /** All of them at each run, closed ones as well: orders that were taken with them show their names. */
  protected override window() {
    return changedSince(this.dates.initial);
  }

  override async offered(): Promise<WhereGroup> {
    return { condition: 'AND', rules: [NOT_DELETED, where('status_id', '!=', PricelistStatus.INACTIVE), validToday()] };
  }

  /** The price list that orders are created with and whose products they offer: of several the one that began last. */
  async findSfaPricelist(): Promise<Pricelist | null> {
    const rules = [where('type_id', '=', ProductSegment.SFA_APP)];
    const orderBy = { sort: 'valid_from', order: 'DESC' } as const;
    return (await this.findLocalWhereP({ condition: 'AND', rules, orderBy, limit: 1 }))[0] ?? null;
  }

  /** Those of which nothing is sold today: they are closed, over or still to begin. */
  async findClosedIds(): Promise<number[]> {
    const { sql, values } = whereCondition(this.getRepository().scope(), await this.offered());
    const closed = await this.getRepository().find({ sql: `NOT ${sql}`, values }, [], ['id']);
    return closed.map(({ id }) => id!);
  }

  /**
   * Narrows a query of products to those of a price list. Of a closed one nothing is sold: in its place all that is sold can
   * be chosen, or surveys and orders that name it could not go on.
   */
  async narrow(products: WhereQuery, id: number | null | undefined): Promise<WhereQuery> {
    if (!id || (await this.findClosedIds()).includes(id)) return products;
    return { ...products, rules: [...products.rules, where('pricelist_id', '=', id)] };
  }
}
