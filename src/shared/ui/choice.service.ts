import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslationService } from '../../core/translation.service';
import { ChoiceDialogComponent, type Choice } from './choice-dialog.component';
import { answerOf } from './window-answer';

export interface ChoiceOptions {
  /** A translation key. */
  title: string;
  /** Title and choices are texts of the back end, not translation keys. */
  plain?: boolean;
  several?: boolean;
  selection?: readonly unknown[];
}

/** Lets the user choose among a few values. Many rows, or those of a table, need a picker. */
@Injectable({ providedIn: 'root' })
export class ChoiceService {
  private readonly modals = inject(ModalController);
  private readonly translation = inject(TranslationService);
  private isOpen = false;

  /** The values chosen; nothing when the user went back. */
  async choose(choices: readonly Choice[], options: ChoiceOptions): Promise<readonly unknown[] | undefined> {
    // A second tap before the dialog is there would open it twice.
    if (this.isOpen) return undefined;
    this.isOpen = true;
    try {
      const modal = await this.modals.create({
        component: ChoiceDialogComponent,
        componentProps: { choices, ...options, close: (chosen?: readonly unknown[]) => void modal.dismiss(chosen) },
        cssClass: 'dialog',
        htmlAttributes: {
          'aria-label': options.plain ? options.title : await this.translation.translate(options.title),
        },
      });
      return (await answerOf<readonly unknown[] | undefined>(modal)).data;
    } finally {
      this.isOpen = false;
    }
  }
}
