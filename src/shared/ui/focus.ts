import { afterNextRender, ElementRef, inject, Injector } from '@angular/core';

/** So long the UI kit may take to draw the inside of a control that has just come. */
const FRAMES = 10;
const CONTROL =
  'app-field > .content :is(ion-input, ion-textarea, ion-toggle, ion-checkbox, input, textarea, button:not(.link))';

/** Gives a control the focus, also one of the UI kit that is still being drawn, unless it is no longer `wanted`. */
export async function focusOnceDrawn(control?: HTMLElement | null, wanted = () => true): Promise<void> {
  for (let frame = 0; control && frame < FRAMES; frame++) {
    const isPlain = !control.localName.startsWith('ion-') || control.hasAttribute('tabindex');
    const inner = isPlain
      ? control
      : (control.shadowRoot ?? control).querySelector<HTMLElement>('input, textarea, button');
    if (inner) return wanted() ? inner.focus() : undefined;
    await new Promise(requestAnimationFrame);
  }
}

/**
 * For the button that begins editing: the focus goes to the first field in sight, since whoever has scrolled to one wants
 * to change that. A finger would only open the keyboard of the device over the fields. Call it where a field is declared.
 */
export function focusFields(): (tap: Event) => void {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  const all = () => [...nativeElement.querySelectorAll<HTMLElement>(CONTROL)];
  const focus = (before: HTMLElement[]) => {
    // What can be changed without editing, such as a picture, is no field that has come.
    const controls = all().filter((control) => !before.includes(control));
    const top = nativeElement.querySelector('header')?.getBoundingClientRect().bottom ?? 0;
    void focusOnceDrawn(controls.find((control) => control.getBoundingClientRect().top >= top) ?? controls[0]);
  };
  return (tap) => {
    const isFinger = (tap as MouseEvent).detail > 0 && matchMedia('(pointer: coarse)').matches;
    if (isFinger) return;
    const before = all();
    afterNextRender(() => focus(before), { injector });
  };
}
