type Bar = Pick<DOMRect, 'top' | 'bottom'>;

/** Where something of this height ends that covers none of the bars, as low as the screen allows. */
export function lowestFreePlace(height: number, screen: number, bars: Bar[]): number {
  let end = screen;
  for (const { top, bottom } of [...bars].sort((a, b) => b.bottom - a.bottom)) {
    if (top < end && bottom > end - height) end = top;
  }
  return end < height ? screen : end;
}
