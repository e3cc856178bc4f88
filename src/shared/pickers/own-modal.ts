import { ElementRef, inject } from '@angular/core';

/** Modals that their component has closed. They stay in sight for a moment, in which the user may still tap Close. */
const closing = new WeakSet<Element>();

/** Closes the modal that the component was opened in, and no other, with what was chosen or without a result. */
export function closeOwnModal<Result>(): (result?: Result) => void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  return (result) => {
    const modal = host.closest('ion-modal');
    if (!modal) return;
    closing.add(modal);
    void modal.dismiss(result);
  };
}

/** Whether the modal that stands around an element is about to go, as its component wanted. */
export function isClosing(element: Element | undefined): boolean {
  const modal = element?.closest('ion-modal');
  return !!modal && closing.has(modal);
}
