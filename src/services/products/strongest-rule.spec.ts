import { expect, it } from 'vitest';
import { PricingRule, PricingRuleType } from '../../database/entities/products/pricing-rule';
import { strongestRule } from './strongest-rule';

const { NET_PRICE, PERCENTAGE_DISCOUNT, SCALE_DISCOUNT } = PricingRuleType;

const [ACCOUNT, ACCOUNT_GROUP, PRODUCT, OWN_GROUP, PARENT_GROUP] = [1, 2, 3, 4, 5];
const rule = (pricing_rule_type_id: PricingRuleType, columns: object) =>
  new PricingRule({ pricing_rule_type_id, account_id: null, account_group_id: null, ...columns });
const account = { account_id: ACCOUNT };
const accountGroup = { account_group_id: ACCOUNT_GROUP };

/** From the strongest to the weakest. */
const RULES = {
  'net price of the product': rule(NET_PRICE, { ...account, product_id: PRODUCT }),
  'discount on the product': rule(PERCENTAGE_DISCOUNT, { ...account, product_id: PRODUCT }),
  'discount of the account group on the product': rule(PERCENTAGE_DISCOUNT, { ...accountGroup, product_id: PRODUCT }),
  'discount on the own group': rule(PERCENTAGE_DISCOUNT, { ...account, product_group_id: OWN_GROUP }),
  'discount on the group above': rule(PERCENTAGE_DISCOUNT, { ...account, product_group_id: PARENT_GROUP }),
  'discount of the account group on the own group': rule(PERCENTAGE_DISCOUNT, {
    ...accountGroup,
    product_group_id: OWN_GROUP,
  }),
  'discount of the account group on the group above': rule(PERCENTAGE_DISCOUNT, {
    ...accountGroup,
    product_group_id: PARENT_GROUP,
  }),
};
const purchase = {
  accountId: ACCOUNT,
  accountGroupId: ACCOUNT_GROUP,
  productId: PRODUCT,
  productGroups: [OWN_GROUP, PARENT_GROUP],
};

it.each(Object.keys(RULES).map((name, place) => ({ name, place })))(
  '$name comes before those after it',
  ({ place }) => {
    const rules = Object.values(RULES).slice(place);
    expect(strongestRule([...rules].reverse(), purchase)).toBe(rules[0]);
  },
);

it('chooses no rule of a group without a group, and none that the order screens do not know', () => {
  const groupRules = Object.values(RULES).filter(({ account_group_id }) => account_group_id);
  const unknown = [
    rule(SCALE_DISCOUNT, { ...account, product_id: PRODUCT }),
    // Net prices are for one account and one product.
    rule(NET_PRICE, { ...accountGroup, product_id: PRODUCT }),
    rule(NET_PRICE, { ...account, product_group_id: OWN_GROUP }),
  ];
  expect(strongestRule(unknown, purchase)).toBeNull();
  for (const accountGroupId of [0, null, undefined]) {
    expect(strongestRule([...groupRules, ...unknown], { ...purchase, accountGroupId })).toBeNull();
  }
});
