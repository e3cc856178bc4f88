const BUTTONS = 'button, ion-button';

/**
 * A button is disabled while its work runs, often behind a window, and a disabled one loses the focus. It gets it back
 * with the end of the work, unless the focus has gone elsewhere.
 */
export function returnFocusAfterWork(document: Document): void {
  const working = new WeakSet<Element>();
  const follow = ({ target }: MutationRecord) => {
    const button = target as HTMLElement;
    if (button.hasAttribute('disabled')) {
      if (document.activeElement === button && button.matches(BUTTONS)) working.add(button);
    } else if (working.delete(button) && document.activeElement === document.body) {
      // Whoever has scrolled on meanwhile stays there.
      (button.shadowRoot?.querySelector('button') ?? button).focus({ preventScroll: true });
    }
  };
  const options = { subtree: true, attributeFilter: ['disabled'] };
  new MutationObserver((changes) => changes.forEach(follow)).observe(document.body, options);
}
