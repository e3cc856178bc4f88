import { afterNextRender, DestroyRef, DOCUMENT, ElementRef, inject } from '@angular/core';
import { focusOnceDrawn } from '../ui/focus';

/** What stays in sight while pages come and go, and keeps the focus: a window over them, and the tabs of a record. */
const STAYS = 'ion-modal, app-record-tabs nav';

/**
 * Moves the focus into a page that was opened, for users of a keyboard or a screen reader: to where it was in this page
 * before, else to its heading. Call it in the sheet of the page.
 */
export function focusOnEntering(): void {
  const sheet = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const document = inject(DOCUMENT);
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let last: HTMLElement | undefined;
  const enter = () => {
    const active = document.activeElement;
    if (sheet.contains(active) || active?.closest(STAYS)) return;
    // An open menu takes the focus back until just after it has closed.
    if (document.querySelector('.show-menu')) {
      return document.addEventListener('ionDidClose', () => queueMicrotask(enter), { ...options, once: true });
    }
    // A text field would open the keyboard of the device.
    const isThere = last?.isConnected && !last.matches('input, textarea');
    const heading = sheet.querySelector<HTMLElement>('h1, h2');
    if (heading) heading.tabIndex = -1;
    (isThere ? last : heading)?.focus({ preventScroll: true });
    settling.observe(sheet, { childList: true, subtree: true });
  };
  // A list is read again when its page comes back: with what was changed, the row that he came from may move or go.
  const settling = new MutationObserver(() => document.activeElement === document.body && enter());
  const goOn = () => settling.disconnect();
  for (const sign of ['keydown', 'pointerdown']) document.addEventListener(sign, goOn, options);
  let isInActions = false;
  sheet.addEventListener('focusin', ({ target }) => {
    last = target as HTMLElement;
    isInActions = !!last.closest('.actions');
  });
  // Edit and Save replace each other, so the button that was just used disappears, and the focus with it.
  const stay = new MutationObserver(() => {
    const isLost = () => document.activeElement === document.body;
    if (!isInActions || last?.isConnected || !isLost()) return;
    void focusOnceDrawn(sheet.querySelector<HTMLElement>('.actions > ion-button:last-of-type'), isLost);
  });
  afterNextRender(() => {
    const actions = sheet.querySelector('header > .actions');
    if (actions) stay.observe(actions, { childList: true });
  });
  document.addEventListener('ionViewDidEnter', ({ target }) => (target as Node).contains(sheet) && enter(), options);
  inject(DestroyRef).onDestroy(() => {
    listening.abort();
    settling.disconnect();
  });
}
