import { computed, DOCUMENT, inject, Injectable, Injector } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { PopoverController } from '@ionic/angular/popover-controller';
import { filter, firstValueFrom } from 'rxjs';
import { ConfirmService } from '../ui/confirm.service';
import { OPEN_WINDOWS } from '../ui/window-answer';
import { UnsavedInputService, type OpenForm } from './unsaved-input.service';

/**
 * The role with which the way back or a tap outside closes a modal. By it `canDismiss` tells them from a button of the
 * modal.
 */
export const SLIP = 'backdrop';

/** Decides whether the user leaves a screen, by whatever way: the menu, the way back or a logout. */
@Injectable({ providedIn: 'root' })
export class LeaveScreenService {
  private readonly confirm = inject(ConfirmService);
  private readonly injector = inject(Injector);
  private readonly popovers = inject(PopoverController);
  private readonly router = inject(Router);
  private readonly unsaved = inject(UnsavedInputService);
  private asking?: Promise<boolean>;

  async isAllowed(): Promise<boolean> {
    const navigation = this.router.currentNavigation();
    if (navigation?.trigger === 'popstate') {
      // The browser's way back closes what stands over the screen, as the button of a device does.
      const window = (await this.popovers.getTop()) ?? this.topModal();
      if (window) {
        // Not awaited, since the window may ask the user first. Going back once more answers that question, and for
        // that this navigation has to be over.
        void window.dismiss(undefined, SLIP);
        return false;
      }
    }
    const address = navigation?.finalUrl ?? navigation?.extractedUrl;
    return this.mayGo(this.unsaved.forms().filter((form) => !address || !form.survives?.(address)));
  }

  /**
   * Whether these forms may be left. While the user is being asked, a second call gets the answer to the same question.
   */
  mayGo(forms: readonly OpenForm[]): Promise<boolean> {
    return (this.asking ??= this.ask(forms).finally(() => (this.asking = undefined)));
  }

  private topModal(): HTMLIonModalElement | undefined {
    return [...this.injector.get(DOCUMENT).querySelectorAll<HTMLIonModalElement>(OPEN_WINDOWS)].at(-1);
  }

  private async ask(forms: readonly OpenForm[]): Promise<boolean> {
    const unsaved = () => forms.filter((form) => form.isChanged());
    for (const form of forms) form.giveUp?.();
    // What is being saved may be left as soon as it is known to be safe.
    await this.whenSaved(forms);
    for (const form of unsaved()) await form.leave?.();
    const [first] = unsaved();
    if (!first) return true;
    const isDiscarded = await this.confirm.askFor(first.question ?? 'records.unsaved', { destructive: true });
    if (isDiscarded) for (const form of unsaved()) form.cancel();
    return isDiscarded;
  }

  /** Ends when none of them is being saved any more. */
  async whenSaved(forms: readonly OpenForm[]): Promise<void> {
    const isSaving = computed(() => forms.some((form) => form.isSaving()));
    if (!isSaving()) return;
    await firstValueFrom(toObservable(isSaving, { injector: this.injector }).pipe(filter((is) => !is)));
  }
}
