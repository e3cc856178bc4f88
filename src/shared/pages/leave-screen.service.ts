import { inject, Injectable, Injector } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { ModalController } from '@ionic/angular/modal-controller';
import { filter, firstValueFrom } from 'rxjs';
import { UtilityService } from '../../core/utility.service';
import { ConfirmService } from '../ui/confirm.service';
import { UnsavedInputService } from './unsaved-input.service';

/** Decides whether the user leaves a screen, by whatever way: the menu, the way back or a logout. */
@Injectable({ providedIn: 'root' })
export class LeaveScreenService {
  private readonly confirm = inject(ConfirmService);
  private readonly injector = inject(Injector);
  private readonly modals = inject(ModalController);
  private readonly router = inject(Router);
  private readonly unsaved = inject(UnsavedInputService);
  private readonly utility = inject(UtilityService);
  private asking?: Promise<boolean>;

  async isAllowed(): Promise<boolean> {
    if (this.router.currentNavigation()?.trigger === 'popstate') {
      // The browser's way back closes what stands over the screen, as the button of a device does.
      const window = await this.modals.getTop();
      if (window) {
        await window.dismiss();
        return false;
      }
    }
    // A second tap gets the answer to the question that the first one raised.
    return (this.asking ??= this.ask().finally(() => (this.asking = undefined)));
  }

  private async ask(): Promise<boolean> {
    // What is being saved may be left as soon as it is known to be safe.
    if (this.unsaved.isSaving()) {
      await firstValueFrom(toObservable(this.unsaved.isSaving, { injector: this.injector }).pipe(filter((is) => !is)));
    }
    if (!this.unsaved.exists()) return true;
    const texts = await this.utility.getDialogTranslations('records.unsaved');
    const isDiscarded = await this.confirm.ask({ ...texts, destructive: true });
    if (isDiscarded) this.unsaved.discard();
    return isDiscarded;
  }
}
