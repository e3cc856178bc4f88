/*
 * Lets the user pick a language and closes once it is really in use. Two signals are kept apart:
 * langCode is what the translation service reports, and choice is what the radio buttons show. A
 * pick moves choice ahead while the language loads, and afterwards choice is set back to whatever
 * langCode says. The radios are disabled in the meantime, so a second pick cannot overlap the
 * first.
 */
import { ChangeDetectionStrategy, Component, inject, linkedSignal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { TranslationService } from '../../core/translation.service';
import { UtilityService } from '../../core/utility.service';
import { CardComponent } from '../../shared/ui/card.component';
import { closeOwnModal } from '../../shared/pickers/own-modal';
import { ModalFrameComponent } from '../../shared/ui/modal-frame.component';

@Component({
  selector: 'app-language-selector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonItem, IonList, IonRadio, IonRadioGroup, ModalFrameComponent],
  template: `<app-modal title="settings.labels.selectLanguage" (closed)="dismiss()">
    <app-card>
      <ion-radio-group [value]="choice()" (ionChange)="onSelectLanguage($event.detail.value)">
        <ion-list>
          @for (language of languages; track language.code) {
            <ion-item [lines]="$last ? 'none' : 'full'">
              <ion-radio [value]="language.code" [disabled]="changing()">
                <strong>{{ language.description }}</strong>
                <small>{{ language.i18nDescription }}</small>
              </ion-radio>
            </ion-item>
          }
        </ion-list>
      </ion-radio-group>
    </app-card>
  </app-modal>`,
  styles: `
    app-card {
      padding-block: 0;
    }
    ion-radio-group {
      display: block;
      margin: 0 calc(-1 * var(--inset));
    }
    ion-item {
      --padding-start: var(--inset);
      --inner-padding-end: var(--inset);
      --border-color: var(--line);
    }
    strong,
    small {
      display: block;
    }
    strong {
      font-weight: 600;
    }
    small {
      color: var(--muted);
      font-size: 0.8125rem;
    }
  `,
})
export class LanguageSelectorModal {
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);
  protected readonly dismiss = closeOwnModal();
  protected readonly languages = Object.values(this.translation.state.languages);
  protected readonly changing = signal(false);
  /**
   * Needs an observable that emits on subscription, or toSignal() throws.
   */
  private readonly langCode = toSignal(this.translation.selectedLangCode$, { requireSync: true });
  /**
   * Follows langCode but can be set by hand; the next change of langCode replaces the value set.
   */
  protected readonly choice = linkedSignal(this.langCode);

  protected async onSelectLanguage(code: string): Promise<void> {
    // Picking the language in use changes nothing and leaves the modal open.
    if (code === this.langCode()) return;
    this.choice.set(code);
    this.changing.set(true);
    try {
      await this.translation.changeLanguage(code);
      // changeLanguage() may return without an error although the language has not changed, so
      // success is judged by the code now in use. Otherwise the modal stays open with a message.
      if (this.langCode() === code) this.dismiss();
      else this.utility.presentI18nToast({ key: 'settings.message.error.languageNotLoaded', color: 'danger' });
    } catch (error) {
      await this.utility.handleError(error, 'settings');
    }
    // With 'en' in use and 'nl' failing to load, choice goes back from 'nl' to 'en'. It would not
    // do so by itself, because langCode never changed. After a success both are already equal.
    this.choice.set(this.langCode());
    this.changing.set(false);
  }
}
