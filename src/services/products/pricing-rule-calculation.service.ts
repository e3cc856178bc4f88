import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { PricingRule } from '../../database/entities/products/pricing-rule';
import { PricingRuleService } from './pricing-rule.service';
import { ProductGroupService } from './product-group.service';
import { strongestRule } from './strongest-rule';

/** The rules that may apply to a purchase on a day. Dates may have a time, which does not count. */
const CANDIDATES =
  "deleted_at IS NULL AND substr(nullif(start_date, ''), 1, 10) <= ?1 AND substr(end_date, 1, 10) >= ?1 " +
  'AND (account_id = ?2 OR account_group_id = ?3) ' +
  'AND (product_id = ?4 OR product_group_id IN (SELECT value FROM json_each(?5)))';

/** Finds the price that an account gets. */
@Injectable({ providedIn: 'root' })
export class PricingRuleCalculationService {
  private readonly pricingRuleService = inject(PricingRuleService);
  private readonly productGroupService = inject(ProductGroupService);

  /** The rule that applies to an account and a product on a day, by default today. */
  async getPricingRule(
    accountId: number,
    accountGroupId: number | null | undefined,
    productId: number,
    productGroupId: number,
    date = DateTimeHelper.localSqlDateString(),
  ): Promise<PricingRule | null> {
    const productGroups = await this.getSortedProductGroups(productGroupId);
    const rules = await this.pricingRuleService.findLocalP({
      sql: CANDIDATES,
      values: [date.slice(0, 10), accountId, accountGroupId || null, productId, JSON.stringify(productGroups)],
    });
    return strongestRule(rules, { accountId, accountGroupId, productId, productGroups });
  }

  /** The ids of a product group and of those above it. Groups above each other in a circle count once. */
  private async getSortedProductGroups(productGroupId: number): Promise<number[]> {
    const chain = new Set<number>();
    let id: number | null = productGroupId;
    while (id && !chain.has(id)) {
      const group = await this.productGroupService.findOneLocalP({ id });
      if (!group) break;
      chain.add(id);
      id = group.parent_id;
    }
    return [...chain];
  }
}
