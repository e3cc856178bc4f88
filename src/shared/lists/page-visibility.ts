import { DestroyRef, DOCUMENT, ElementRef, inject } from '@angular/core';

/**
 * Pages and modals stay alive under the next one. The UI kit tells only the page's own element when it comes and
 * goes; this passes it on to a component that stands anywhere in the page. What stands in none is always in view.
 */
export function pageVisibility(enter: () => void, leave: () => void): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  if (!host) return;
  const document = inject(DOCUMENT);
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const ofThisPage = (act: () => void) => (event: Event) => {
    if ((event.target as Node).contains(host)) act();
  };
  document.addEventListener('ionViewWillEnter', ofThisPage(enter), options);
  document.addEventListener('ionViewWillLeave', ofThisPage(leave), options);
  inject(DestroyRef).onDestroy(() => listening.abort());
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
