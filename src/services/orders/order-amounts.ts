import type { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';

/** A line as far as its price goes. */
export type PricedLine = Pick<DirectOrderProduct, 'quantity'> &
  Partial<
    Pick<
      DirectOrderProduct,
      | 'price'
      | 'pricing_rule_discount_percentage'
      | 'user_discount_percentage'
      | 'total_discount_percentage'
      | 'is_benefit'
    >
  >;

/** Amounts are counted in millionths, since a sum of fractions of the engine is off by a cent now and then. */
const ONE = 1_000_000;
const HUNDRED = 100n * BigInt(ONE);

/** An amount as whole millionths. */
export const exact = (amount: number | null | undefined): bigint => BigInt(Math.round((amount ?? 0) * ONE));

/** The amount that so many millionths are. */
export const amountOf = (millionths: bigint): number => Number(millionths) / ONE;

/** What is taken off the price of a line, in percent. That of a benefit is fixed. */
export const discountOf = (line: PricedLine): number => amountOf(exactDiscount(line));

const exactDiscount = (line: PricedLine) =>
  line.is_benefit
    ? exact(line.total_discount_percentage)
    : exact(line.pricing_rule_discount_percentage) + exact(line.user_discount_percentage);

/** What one unit costs, as it is shown. The total is not made of it, but rounded once at its end. */
export const unitPrice = (line: PricedLine): number => orderTotal([{ ...line, quantity: 1 }]);

/** What an order costs, benefits included: the one way to its `price`. */
export const orderTotal = (lines: readonly PricedLine[]): number =>
  rounded(lines.map((line) => exact(line.price) * (HUNDRED - exactDiscount(line)) * exact(line.quantity)));

export const totalBeforeDiscounts = (lines: readonly PricedLine[]): number =>
  rounded(lines.map((line) => exact(line.price) * HUNDRED * exact(line.quantity)));

/** Sums products of an amount, a percentage and a quantity, and rounds to cents, halves up. */
function rounded(products: bigint[]): number {
  const cent = BigInt(ONE) ** 3n;
  const sum = products.reduce((total, product) => total + product, 0n);
  return Number((2n * sum + cent) / (2n * cent)) / 100;
}
