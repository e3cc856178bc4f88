import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { ConfirmDialogComponent, type Confirmation } from './confirm-dialog.component';

/** Asks before something that cannot be taken back. */
@Injectable({ providedIn: 'root' })
export class ConfirmService {
  private readonly modals = inject(ModalController);

  /** True only when the user said yes; Escape, the back button and a tap outside say no. */
  async ask(question: Confirmation): Promise<boolean> {
    const modal = await this.modals.create({
      component: ConfirmDialogComponent,
      componentProps: { question, answered: (yes: boolean) => void modal.dismiss(yes) },
      cssClass: 'dialog',
      htmlAttributes: { role: 'alertdialog', 'aria-label': question.title },
    });
    await modal.present();
    const { data } = await modal.onDidDismiss<boolean>();
    return data === true;
  }
}
