import { ElementRef, inject } from '@angular/core';

/** Closes the modal that the component was opened in, and no other, with what was chosen or without a result. */
export function closeOwnModal<Result>(): (result?: Result) => void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  return (result) => void host.closest('ion-modal')?.dismiss(result);
}
