import { expect, it } from 'vitest';
import { PricingRuleType } from '../../database/entities/products/pricing-rule';
import { checkIfValidQuantity, colorPrompt, priceOfNewLine, type CheckedLine } from './order-lines';
import { getIconNameAndI18nKey } from './order-status';

const { NET_PRICE, PERCENTAGE_DISCOUNT, SCALE_DISCOUNT } = PricingRuleType;
const rule = (pricing_rule_type_id: PricingRuleType, value: number) => ({ pricing_rule_type_id, value });

it.each([
  { what: 'the list price', rule: null, price: 20, discount: 0, total: 0 },
  { what: 'a net price', rule: rule(NET_PRICE, 12), price: 12, discount: 0, total: 0 },
  { what: 'a net price of nothing', rule: rule(NET_PRICE, 0), price: 0, discount: 0, total: 0 },
  { what: 'a discount', rule: rule(PERCENTAGE_DISCOUNT, 5), price: 20, discount: 5, total: 5 },
  { what: 'a rule that is never applied', rule: rule(SCALE_DISCOUNT, 5), price: 20, discount: 0, total: 0 },
  { what: 'a benefit', rule: rule(PERCENTAGE_DISCOUNT, 5), isBenefit: true, price: 20, discount: 5, total: 99 },
])('a new line has $what', ({ rule: applied, isBenefit = false, price, discount, total }) => {
  expect(priceOfNewLine(20, applied, isBenefit)).toEqual({
    price,
    pricing_rule_discount_percentage: discount,
    user_discount_percentage: 0,
    total_discount_percentage: total,
  });
});

it.each([
  [[], null, 'hidden'],
  [[7], 7, 'readonly'],
  [[7, 8], null, 'showdropdown'],
])('the colours %j give %j and are %s', (ids, productColorId, colorPromptVisibility) => {
  expect(colorPrompt(ids)).toEqual({ productColorId, colorPromptVisibility });
});

it.each<[string, Partial<CheckedLine>, boolean, boolean | undefined, boolean]>([
  ['whole packs', { quantity: 10, product_pack_size: 5 }, false, false, false],
  ['a broken pack', { quantity: 12, product_pack_size: 5 }, false, true, true],
  ['a pack that is still broken', { quantity: 12, product_pack_size: 5 }, true, true, true],
  ['no pack size', { quantity: 12 }, false, true, true],
  ['a pack size of 0', { quantity: 12, product_pack_size: 0 }, false, true, true],
  ['too little', { quantity: 10, product_pack_size: 5, product_minimum_order_quantity: 20 }, false, false, true],
  ['enough now', { quantity: 20, product_pack_size: 5, product_minimum_order_quantity: 20 }, true, false, false],
])('checks the quantity of a line with %s', (_, values, wasWrong, invalidQuantity, isWrong) => {
  const directOrderProduct = { uuid: 'a', quantity: 0, ...values } as CheckedLine;
  const hasError = new Map(wasWrong ? [['a', true]] : []);
  checkIfValidQuantity({ directOrderProduct, hasError });
  expect([directOrderProduct.invalidQuantity, hasError.has('a')]).toEqual([invalidQuantity, isWrong]);
  checkIfValidQuantity({ directOrderProduct, hasError, remove: true });
  expect(hasError.size).toBe(0);
});

it.each([
  [590001, false, 6930001, 'fas fa-pencil-alt', 'draft'],
  [590002, false, 6930001, 'fas fa-hourglass-half', 'inApproval'],
  [590003, false, 6930001, 'fas fa-check-circle', 'approved'],
  [590003, true, 6930004, 'fas fa-exclamation-circle', 'canceled'],
  [590003, false, 6930004, 'fas fa-check-circle', 'approved'],
  [590004, false, 6930001, 'fas fa-exclamation-circle', 'rejected'],
  [590004, true, 6930001, 'fas fa-check-circle', 'approved'],
  [590005, true, 6930004, 'fas fa-hourglass-half', 'incancellation'],
  [null, false, 6930001, 'fas fa-check-circle', 'approved'],
])('an order in approval status %s (cancellation sent: %s, status %i) shows %s %s', (...given) => {
  const [approvalStatusId, sentCancellationAt, statusId, iconName, text] = given;
  expect(getIconNameAndI18nKey({ approvalStatusId, sentCancellationAt, statusId })).toEqual({
    iconName,
    approvalStatusI18nKey: `stdlistitems.selectionDirectOrderStatus.${text}`,
  });
});
