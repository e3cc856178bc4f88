import { afterNextRender, ElementRef, inject } from '@angular/core';
import { LeaveScreenService, SLIP } from '../pages/leave-screen.service';
import type { OpenForm } from '../pages/unsaved-input.service';

/**
 * Lets the modal that the component was opened in ask before a tap outside or the way back throws input away. What it
 * returns closes the modal in the same way, for a button that should ask as well.
 */
export function guardOwnModal(form: () => OpenForm): () => void {
  const leaving = inject(LeaveScreenService);
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const modal = () => host.closest('ion-modal');
  afterNextRender(() => {
    const own = modal();
    if (own) own.canDismiss = async (_, role) => role !== SLIP || leaving.mayGo([form()]);
  });
  return () => void modal()?.dismiss(undefined, SLIP);
}
