/*
 * Plays a window that is answered while it is still opening, and checks that `answerOf` gives that
 * answer and returns the focus to where it was.
 */
import { expect, it } from 'vitest';
import { answerOf, letGo } from './window-answer';

it('answers a tap into a window that still opens, before it is gone, and gives the focus back', async () => {
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  const { window: page } = new JSDOM('<button></button><ion-modal><button></button></ion-modal>');
  // In document order: the first button lies outside the window, the second inside.
  const [field, row] = page.document.querySelectorAll('button');
  const modal = page.document.querySelector('ion-modal');
  modal.onWillDismiss = () =>
    new Promise((resolve) =>
      modal.addEventListener('ionModalWillDismiss', (event: CustomEvent) => resolve(event.detail)),
    );
  // The event fires before `present` resolves, so whoever listens only afterwards would wait for
  // ever.
  modal.present = async () => {
    row.focus();
    modal.dispatchEvent(new page.CustomEvent('ionModalWillDismiss', { detail: { data: 'Ann' } }));
    letGo(modal);
  };
  field.focus();
  expect(await answerOf(modal)).toEqual({ data: 'Ann' });
  expect(page.document.activeElement).toBe(field);
});
