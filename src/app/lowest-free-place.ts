import { OPEN_WINDOWS } from '../shared/ui/window-answer';

/** The bars with buttons at the bottom of pages, windows and dialogs, the tabs of a record, and sheets of buttons. */
const BARS = 'ion-footer, app-record-tabs > nav, app-modal > footer, .dialog .buttons, .action-sheet-container';

/** The bars that can be tapped now. Where a window is open, only its own can. */
export function barsInReach(document: Document): Element[] {
  const window = [...document.querySelectorAll(`${OPEN_WINDOWS}, ion-action-sheet`)].at(-1);
  return [...(window ?? document).querySelectorAll(BARS)];
}

type Bar = Pick<DOMRect, 'top' | 'bottom'>;

/** The lower edge of a notice of this height, as far down as it covers none of the bars. */
export function lowestFreePlace(height: number, screen: number, bars: Bar[]): number {
  let end = screen;
  for (const { top, bottom } of [...bars].sort((a, b) => b.bottom - a.bottom)) {
    if (top < end && bottom > end - height) end = top;
  }
  return end < height ? screen : end;
}
