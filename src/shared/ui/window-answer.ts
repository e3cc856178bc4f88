type Window = HTMLIonModalElement;

/** Windows that the user has before him. The kit also counts those as open that slide away. */
export const OPEN_WINDOWS = 'ion-modal.show-modal:not(.leaving)';

/**
 * Opens a window and gives what it closes with, as soon as it begins to close: it slides away for another half a second.
 * `opened` runs when it is there.
 */
export async function answerOf<Result>(
  window: Window,
  opened?: () => unknown,
): ReturnType<typeof window.onWillDismiss<Result>> {
  const { ownerDocument: document } = window;
  const outer = document.activeElement;
  const opener = (outer?.shadowRoot?.activeElement ?? outer) as HTMLElement | null;
  // Whoever has tapped while it was still opening closes it in the moment in which it is there.
  const closing = window.onWillDismiss<Result>();
  await window.present();
  await opened?.();
  const answer = await closing;
  // The focus goes back at once, since the next window gives it back to where it found it. The kit would do so only when
  // this one is gone, and take it out of the next.
  window.addEventListener('ionModalDidDismiss', (event) => event.stopImmediatePropagation(), { capture: true });
  const holder = document.activeElement as HTMLElement | null;
  if (holder === document.body || window.contains(holder)) {
    holder?.blur();
    opener?.focus({ preventScroll: true });
  }
  return answer;
}

/** Call it when a window begins to close: it no longer stands in the way of anything. */
export function letGo(window: Window): void {
  window.classList.add('leaving');
  // Else it would take the focus back, and the page would stay hidden from screen readers if the window below it closes
  // meanwhile. The kit writes the class only with the next frame.
  window.focusTrap = false;
  window.classList.add('ion-disable-focus-trap');
}
