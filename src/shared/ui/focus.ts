/** So long the UI kit may take to draw the inside of a control that has just come. */
const FRAMES = 10;

/** Gives a control the focus, also one of the UI kit that is still being drawn. */
export async function focusOnceDrawn(control?: HTMLElement | null): Promise<void> {
  for (let frame = 0; control && frame < FRAMES; frame++) {
    const isPlain = !control.localName.startsWith('ion-') || control.hasAttribute('tabindex');
    const inner = isPlain
      ? control
      : (control.shadowRoot ?? control).querySelector<HTMLElement>('input, textarea, button');
    if (inner) return inner.focus();
    await new Promise(requestAnimationFrame);
  }
}
