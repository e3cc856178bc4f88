/*
 * Shows the current language as a settings row and opens the language selector on a tap. The texts
 * and the code come from the parent as inputs; the modal changes the language itself, so nothing
 * is passed back here.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { CardComponent } from '../../shared/ui/card.component';
import { singleAction } from '../../shared/ui/single-action';
import { LanguageSelectorModal } from './language-selector.modal';
import { SettingRowComponent } from './setting-row.component';

@Component({
  selector: 'app-language',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, SettingRowComponent],
  template: `<app-card title="settings.labels.language">
    <app-setting-row
      [title]="description()"
      [detail]="i18nDescription()"
      [disabled]="selection.running()"
      (tapped)="selection.start()"
    />
  </app-card>`,
  // The language names itself: a screen reader speaks it with the right voice.
  host: { '[attr.lang]': 'selected()' },
})
export class LanguageComponent {
  private readonly modals = inject(ModalController);
  /** Code of the language in use. */
  readonly selected = input.required<string>();
  readonly description = input.required<string>();
  readonly i18nDescription = input.required<string>();

  /**
   * Disables the row while the modal is being opened, so a double tap does not open two.
   */
  protected readonly selection = singleAction(() => this.onSelectLanguage(), 'settings');

  /**
   * Ends once the modal is presented, without waiting for it to be closed.
   */
  private async onSelectLanguage(): Promise<void> {
    const modal = await this.modals.create({ component: LanguageSelectorModal });
    await modal.present();
  }
}
