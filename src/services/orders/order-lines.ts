import type { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import { PricingRuleType, type PricingRule } from '../../database/entities/products/pricing-rule';
import { isWholePacks } from './packs';

/** A line that is given away still costs something, since order handling takes no line without a price. */
const BENEFIT_DISCOUNT = 99;

export interface LinePrice {
  price: number;
  pricing_rule_discount_percentage: number;
  user_discount_percentage: number;
  total_discount_percentage: number;
}

/** What a new line costs: the list price, or what the account's pricing rule makes of it. */
export function priceOfNewLine(
  listPrice: number | null | undefined,
  rule: Pick<PricingRule, 'pricing_rule_type_id' | 'value'> | null,
  isBenefit: boolean,
): LinePrice {
  const valueOf = (type: PricingRuleType) => (rule?.pricing_rule_type_id === type ? (rule.value ?? 0) : undefined);
  const discount = valueOf(PricingRuleType.PERCENTAGE_DISCOUNT) ?? 0;
  return {
    price: valueOf(PricingRuleType.NET_PRICE) ?? listPrice ?? 0,
    pricing_rule_discount_percentage: discount,
    user_discount_percentage: 0,
    total_discount_percentage: isBenefit ? BENEFIT_DISCOUNT : discount,
  };
}

/** Whether the user has to choose a colour, only sees the one there is, or sees none. */
export type ColorPromptVisibility = 'readonly' | 'showdropdown' | 'hidden';

export interface ColorPrompt {
  productColorId: number | null;
  colorPromptVisibility: ColorPromptVisibility;
}

export function colorPrompt(colorIds: number[]): ColorPrompt {
  if (colorIds.length === 1) return { productColorId: colorIds[0], colorPromptVisibility: 'readonly' };
  return { productColorId: null, colorPromptVisibility: colorIds.length ? 'showdropdown' : 'hidden' };
}

/** A line as the order screens read it, with its product. */
export type CheckedLine = Pick<DirectOrderProduct, 'uuid' | 'quantity'> & {
  product_pack_size?: number | null;
  product_minimum_order_quantity?: number | null;
  invalidQuantity?: boolean;
};

/**
 * Tells whether the line's quantity is a whole number of packs, and keeps `hasError`, the lines that hold the order
 * back. With `remove` the line is taken off the order.
 */
export function checkIfValidQuantity({
  directOrderProduct: line,
  remove = false,
  hasError,
}: {
  directOrderProduct: CheckedLine;
  remove?: boolean;
  hasError: Map<string, boolean>;
}): void {
  if (remove) {
    hasError.delete(line.uuid);
    return;
  }
  line.invalidQuantity = !isWholePacks(line.quantity, line.product_pack_size);
  const isTooLittle = line.quantity < (line.product_minimum_order_quantity ?? -Infinity);
  if (line.invalidQuantity || isTooLittle) hasError.set(line.uuid, true);
  else hasError.delete(line.uuid);
}
