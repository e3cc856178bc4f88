import type { DirectOrderProduct } from '../../../../database/entities/orders/direct-order-product';

type Line = Pick<DirectOrderProduct, 'uuid' | 'quantity'>;

/**
 * Makes the lines of one product come to a quantity. More goes to the newest line; less is taken from it first, then
 * from the next. `lines` begin with the newest.
 */
export function spreadQuantity(lines: readonly Line[], quantity: number): { lines: Line[]; removed: string[] } {
  const before = lines.reduce((sum, line) => sum + line.quantity, 0);
  let missing = quantity - before;
  const changed = lines.flatMap(({ uuid, quantity: old }) => {
    const now = Math.max(0, old + missing);
    missing -= now - old;
    return now === old ? [] : { uuid, quantity: now };
  });
  return {
    lines: changed.filter((line) => line.quantity > 0),
    removed: changed.filter((line) => !line.quantity).map(({ uuid }) => uuid),
  };
}
