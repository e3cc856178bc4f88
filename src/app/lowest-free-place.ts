/** What holds buttons at the bottom of a page, a record's tabs, and the buttons of a window and of a dialog. */
const BARS = 'ion-footer, app-record-tabs > nav, app-modal > footer, .dialog .buttons';

/** Those that can be tapped: under an open window none can. */
export function barsInReach(document: Document): Element[] {
  const window = [...document.querySelectorAll('ion-modal.show-modal')].at(-1);
  return [...(window ?? document).querySelectorAll(BARS)];
}

type Bar = Pick<DOMRect, 'top' | 'bottom'>;

/** Where something of this height ends that covers none of the bars, as low as the screen allows. */
export function lowestFreePlace(height: number, screen: number, bars: Bar[]): number {
  let end = screen;
  for (const { top, bottom } of [...bars].sort((a, b) => b.bottom - a.bottom)) {
    if (top < end && bottom > end - height) end = top;
  }
  return end < height ? screen : end;
}
