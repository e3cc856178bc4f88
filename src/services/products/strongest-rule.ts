import { PricingRuleType, type PricingRule } from '../../database/entities/products/pricing-rule';

const { NET_PRICE, PERCENTAGE_DISCOUNT } = PricingRuleType;

/** Who buys what. */
export interface Purchase {
  accountId: number;
  accountGroupId?: number | null;
  productId: number;
  /** The product's own group, then the groups above it. */
  productGroups: number[];
}

/**
 * The one rule that applies, of those that hold on the day: a net price before any discount, one for the product before
 * one for its group, and one for the account before one for its group.
 */
export function strongestRule(
  rules: PricingRule[],
  { accountId, accountGroupId, productId, productGroups }: Purchase,
): PricingRule | null {
  const account = { account_id: accountId };
  const accountGroup = accountGroupId && { account_group_id: accountGroupId };
  const product = { product_id: productId };
  const groups = productGroups.map((id) => ({ product_group_id: id }));
  const discount = { pricing_rule_type_id: PERCENTAGE_DISCOUNT };

  const wanted: Partial<PricingRule>[] = [
    { pricing_rule_type_id: NET_PRICE, ...account, ...product },
    { ...discount, ...account, ...product },
    ...(accountGroup ? [{ ...discount, ...accountGroup, ...product }] : []),
    ...groups.map((group) => ({ ...discount, ...account, ...group })),
    ...(accountGroup ? groups.map((group) => ({ ...discount, ...accountGroup, ...group })) : []),
  ];
  for (const values of wanted) {
    const names = Object.keys(values) as (keyof PricingRule)[];
    const found = rules.find((rule) => names.every((name) => rule[name] === values[name]));
    if (found) return found;
  }
  return null;
}
