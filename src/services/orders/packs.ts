type PackSize = number | null | undefined;

/** Products are sold in whole packs. Of one without a pack size no quantity is right. */
export const isWholePacks = (quantity: number, packSize: PackSize): boolean => !!packSize && quantity % packSize === 0;

/** One pack more or less. A quantity that is not whole packs becomes so first; without a pack size it stays. */
export function stepByPack(quantity: number, packSize: PackSize, step: 1 | -1): number {
  if (!packSize) return quantity;
  const packs = quantity / packSize;
  const round = step > 0 ? Math.ceil : Math.floor;
  return Math.max(0, (isWholePacks(quantity, packSize) ? packs + step : round(packs)) * packSize);
}
