import { DestroyRef, DOCUMENT, effect, ElementRef, inject, untracked } from '@angular/core';
import { SetAsideDirective } from './set-aside.directive';

/**
 * Pages and modals stay alive under the next one. The UI kit tells only the page's own element when it comes and
 * goes; this passes it on to a component that stands anywhere in the page. What stands in none is always in view. A part
 * that is set aside comes and goes as well.
 */
export function pageVisibility(enter: () => void, leave: () => void): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  if (!host) return;
  const document = inject(DOCUMENT);
  const part = inject(SetAsideDirective, { optional: true });
  let isPageShown = true;
  let isSetAside = false;
  let isLeaving = false;
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const listen = (name: string, act: () => void) => {
    document.addEventListener(name, ({ target }) => (target as Node).contains(host) && act(), options);
  };
  const show = () => {
    isPageShown = true;
    isLeaving = false;
    if (!isSetAside) enter();
  };
  listen('ionViewWillEnter', show);
  listen('ionViewWillLeave', () => {
    isPageShown = false;
    isLeaving = true;
    leave();
  });
  listen('ionViewDidLeave', () => (isLeaving = false));
  // Whoever begins to swipe back and thinks better of it has never left the page.
  listen('ionNavDidChange', () => isLeaving && show());
  inject(DestroyRef).onDestroy(() => listening.abort());
  if (!part) return;
  effect(() => {
    const isAside = part.appSetAside();
    if (isAside === isSetAside) return;
    isSetAside = isAside;
    if (isPageShown) untracked(isAside ? leave : enter);
  });
}

/**
 * For work that its user gives up when he leaves the page, such as a check-in while the device looks for its position.
 * Call it where a field is declared, and what it returns when the work begins.
 */
export function untilLeft(): () => AbortSignal {
  let stay = new AbortController();
  const leave = () => {
    stay.abort();
    stay = new AbortController();
  };
  pageVisibility(() => undefined, leave);
  inject(DestroyRef).onDestroy(leave);
  return () => stay.signal;
}
