/*
 * Writes pricing rules for one market through a small helper that fills in dates and country. It
 * needs at least seven products and one account, because fixed positions in both lists are read
 * without a check.
 */
import { PricingRuleType } from '../../src/database/entities/products/pricing-rule';
import type { NewRow } from './accounts';
import { round, type Catalogue } from './catalogue';
import type { NewRows } from './new-rows';

const { NET_PRICE, PERCENTAGE_DISCOUNT, SCALE_DISCOUNT } = PricingRuleType;

/** A rule of every kind for the first accounts and their groups, and one that is over. */
export function pricingRules(rows: NewRows, { products, region }: Catalogue, accounts: NewRow[]): void {
  const { time } = rows;
  const [first, second, third] = products;
  // The given values are spread last, so a rule can replace a default, as the expired one does
  // with its end date.
  const add = (values: object) =>
    rows.add('pricing_rules', {
      start_date: time.day(60),
      end_date: time.day(-300),
      country_id: region.country,
      ...values,
    });
  for (const [place, { id: account_id }] of accounts.slice(0, 12).entries()) {
    // Falls by one point per account: 80% of the list price for the first, 69% for the twelfth.
    const value = round((first['listprice'] as number) * (0.8 - place / 100));
    add({ pricing_rule_type_id: NET_PRICE, account_id, product_id: first.id, value });
    add({ pricing_rule_type_id: PERCENTAGE_DISCOUNT, account_id, product_id: second.id, value: 5 + place });
    add({
      pricing_rule_type_id: PERCENTAGE_DISCOUNT,
      account_id,
      product_group_id: third['product_group_id'],
      value: 4,
    });
  }
  for (const account_group_id of [1, 2, 3]) {
    add({ pricing_rule_type_id: PERCENTAGE_DISCOUNT, account_group_id, product_id: products[6].id, value: 10 });
    // The group's id doubles as its percentage: 1, 2 and 3.
    add({ pricing_rule_type_id: PERCENTAGE_DISCOUNT, account_group_id, product_group_id: 1, value: account_group_id });
  }
  const [{ id: account_id }] = accounts;
  add({ pricing_rule_type_id: SCALE_DISCOUNT, account_id, product_id: products[4].id, value: 15 });
  // Ends at day(1), in the past, so it tests that an expired net price of 1 is left out.
  add({ pricing_rule_type_id: NET_PRICE, account_id, product_id: products[5].id, value: 1, end_date: time.day(1) });
}
