import { amountOf, exact } from '../../../../services/orders/order-amounts';

/** The discount of a line, in percent: what the user grants comes on top of what a pricing rule gives. */
export interface Discount {
  user: number;
  rule: number;
}

const MOST = exact(100);

/** What the user's discount is after a tap on "+" or "-": whole percents, up to 100 in total. */
export function stepDiscount({ user, rule }: Discount, step: 1 | -1): number {
  const next = step > 0 ? Math.floor(user) + 1 : Math.ceil(user) - 1;
  const most = amountOf(MOST - exact(rule));
  return Math.max(0, Math.min(next, Math.max(most, user)));
}

/** The user's part of a total that was typed; nothing when it is no percentage. The pricing rule's part stays. */
export function typedDiscount(text: string, rule: number): number | undefined {
  const total = text.trim().replace(',', '.');
  if (!/^\d{1,3}(\.\d*)?$/.test(total) || Number(total) > 100) return undefined;
  const user = exact(Number(Number(total).toFixed(2))) - exact(rule);
  return user > 0n ? amountOf(user) : 0;
}
