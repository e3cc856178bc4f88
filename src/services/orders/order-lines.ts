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

/** A line as the order screens read it: with its product's pack size, and what of it can be ordered today. */
export type CheckedLine = Pick<
  DirectOrderProduct,
  'uuid' | 'product_id' | 'product_color_id' | 'quantity' | 'is_benefit'
> & {
  product_pack_size?: number | null;
  /** In how many colours the product can be ordered today. */
  colors: number;
  /** The product is not sold any more. */
  isEnded?: boolean;
  /** Its colour is not made any more. */
  hasEndedColor?: boolean;
};

/** What holds an order back, by the uuids of its lines. */
export interface LineFaults {
  /** Not whole packs. */
  quantity: ReadonlySet<string>;
  /** Without a colour that has to be chosen. */
  color: ReadonlySet<string>;
  /** More than one of the same product, colour and kind. */
  duplicate: ReadonlySet<string>;
  /** Not sold any more: nothing else has to be mended of these. */
  ended: ReadonlySet<string>;
  endedColor: ReadonlySet<string>;
}

export function areSameFaults(a: LineFaults, b: LineFaults): boolean {
  const kinds = ['quantity', 'color', 'duplicate', 'ended', 'endedColor'] as const;
  return kinds.every((kind) => a[kind].size === b[kind].size && [...a[kind]].every((uuid) => b[kind].has(uuid)));
}

export function faultsOf(lines: readonly CheckedLine[]): LineFaults {
  const kindOf = (line: CheckedLine) => [line.product_id, line.product_color_id, !!line.is_benefit].join();
  const times = new Map<string, number>();
  for (const line of lines) times.set(kindOf(line), (times.get(kindOf(line)) ?? 0) + 1);
  const among = (some: readonly CheckedLine[], isWrong: (line: CheckedLine) => boolean | undefined) =>
    new Set(some.filter(isWrong).map(({ uuid }) => uuid));
  const sold = lines.filter((line) => !line.isEnded);
  return {
    quantity: among(sold, (line) => !isWholePacks(line.quantity, line.product_pack_size)),
    color: among(sold, (line) => line.colors > 1 && !line.product_color_id),
    duplicate: among(sold, (line) => times.get(kindOf(line))! > 1),
    ended: among(lines, (line) => line.isEnded),
    endedColor: among(sold, (line) => line.hasEndedColor),
  };
}
