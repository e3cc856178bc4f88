import { expect, it } from 'vitest';
import { barsInReach, lowestFreePlace } from './lowest-free-place';

const bar = (top: number, bottom: number) => ({ top, bottom });
const PAGE = bar(740, 800);

it.each([
  ['at the bottom', 60, [], 800],
  ['above the bar of the page', 60, [PAGE], 740],
  ['between the bars of a window and of the page below it', 60, [bar(600, 680), PAGE], 740],
  ['above both where there is no room between them', 61, [PAGE, bar(600, 680)], 600],
  ['below the buttons of a dialog in the middle', 300, [bar(400, 440), PAGE], 740],
  ['above them when there are many', 301, [bar(400, 440), PAGE], 400],
  ['at the bottom where no place is free', 500, [bar(400, 440), PAGE], 800],
])('finds a place %s', (_, height, bars, end) => {
  expect(lowestFreePlace(height, 800, bars)).toBe(end);
});

it('leaves out the bars under an open window', async () => {
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  const { document } = new JSDOM(`<ion-footer></ion-footer>
    <ion-modal class="show-modal"><app-modal><footer></footer></app-modal></ion-modal>
    <ion-modal class="show-modal leaving"><app-modal><footer></footer></app-modal></ion-modal>
    <ion-modal></ion-modal>`).window;
  const names = () => barsInReach(document).map(({ localName }) => localName);
  expect(names()).toEqual(['footer']);
  document.querySelector('.show-modal').classList.remove('show-modal');
  expect(names()).toEqual(['ion-footer', 'footer', 'footer']);
  const sheet = '<ion-action-sheet><div class="action-sheet-container"></div></ion-action-sheet>';
  document.body.insertAdjacentHTML('beforeend', sheet);
  expect(names()).toEqual(['div']);
});
