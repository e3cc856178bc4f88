import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslateService } from '@ngx-translate/core';
import { funnel, funnelOutline } from 'ionicons/icons';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import { ActionComponent } from './action.component';

/**
 * Opens the filter of a list and tells what is in force: the funnel is filled, and names stand below it. Its place is
 * `app-action-bar` or, with `inHeader`, the header of a modal, where only the funnel has room.
 */
@Component({
  selector: 'app-filter-action',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionComponent, IonButton, IonIcon],
  template: `@if (inHeader()) {
      <ion-button [attr.aria-label]="spoken()" (click)="tapped.emit()">
        @if (names()) {
          <ion-icon slot="start" [icon]="icons.funnel" aria-hidden="true" />
        }
        {{ title() }}
      </ion-button>
    } @else {
      <app-action
        [label]="names() || title()"
        [spoken]="spoken()"
        [icon]="names() ? icons.funnel : icons.funnelOutline"
        (tapped)="tapped.emit()"
      />
    }`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class FilterActionComponent {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly texts = inject(TranslateService);

  /** A translation key. */
  readonly label = input('common.filters.label');
  /** What the list is narrowed to, as texts or translation keys; without any it shows all that it began with. */
  readonly inForce = input.required<readonly string[]>();
  readonly inHeader = input(false, { transform: booleanAttribute });
  readonly tapped = output<void>();

  protected readonly icons = { funnel, funnelOutline };
  protected readonly title = computed(() => this.wordsOf([this.label()]));
  protected readonly names = computed(() => this.wordsOf(this.inForce()));
  protected readonly spoken = computed(() => (this.names() ? `${this.title()}: ${this.names()}` : null));

  private wordsOf(texts: readonly string[]): string {
    this.language();
    return texts.map((text) => this.texts.instant(text) as string).join(', ');
  }
}

/** The days of a filter; one of them may be open. */
export const periodInForce = (from: string, to: string): string[] =>
  from || to ? [`${from || '…'} – ${to || '…'}`] : [];
