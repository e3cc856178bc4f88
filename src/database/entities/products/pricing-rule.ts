import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/** Says what `value` of a rule means. */
export enum PricingRuleType {
  /** The unit price, in place of the list price. */
  NET_PRICE = 9990001,
  PERCENTAGE_DISCOUNT = 9990002,
  /** Rules of this type are never applied. */
  SCALE_DISCOUNT = 9990003,
}

export const pricingRules = syncableTable('pricing_rules', {
  pricing_rule_type_id: integer(),
  account_id: integer(),
  account_group_id: integer(),
  product_id: integer(),
  product_group_id: integer(),
  value: real(),
  start_date: text(),
  end_date: text(),
  country_id: integer(),
});

/** Holds for one account or account group and one product or product group, from `start_date` to `end_date` (days). */
export class PricingRule extends entity(pricingRules) {}
