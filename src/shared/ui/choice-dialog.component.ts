import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SearchFieldComponent } from './search-field.component';

export interface Choice {
  value: unknown;
  /** A translation key or a text. */
  text: string;
  /** Heads the choices below it and cannot be chosen. */
  isHeading?: boolean;
}

/** So many choices can be searched. */
const MANY = 8;

/** The dialog of a field with a few choices, of which one or several hold. */
@Component({
  selector: 'app-choice-dialog',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, SearchFieldComponent, TranslatePipe],
  template: `<h2>{{ textOf(title()) }}</h2>
    @if (choices().length >= many) {
      <app-search-field (typed)="term.set($event)" />
    }
    <div class="choices">
      @for (choice of found(); track choice) {
        @if (choice.isHeading) {
          <h3>{{ textOf(choice.text) }}</h3>
        } @else if (several()) {
          <label>
            <input type="checkbox" [checked]="chosen().includes(choice.value)" (change)="toggle(choice.value)" />
            {{ textOf(choice.text) }}
          </label>
        } @else {
          <button
            type="button"
            [attr.aria-current]="chosen().includes(choice.value) || null"
            (click)="close()([choice.value])"
          >
            {{ textOf(choice.text) }}
          </button>
        }
      } @empty {
        <p>{{ (term() ? 'lists.noMatch' : 'lists.empty') | translate }}</p>
      }
    </div>
    <div class="buttons">
      <ion-button fill="clear" (click)="close()()">{{ 'buttons.cancel' | translate }}</ion-button>
      @if (several()) {
        <ion-button (click)="close()(chosen())">{{ 'buttons.select' | translate }}</ion-button>
      }
    </div>`,
  styleUrl: './choice-dialog.component.scss',
})
export class ChoiceDialogComponent {
  private readonly texts = inject(TranslateService);

  /** A translation key. */
  readonly title = input.required<string>();
  /** Title and choices stand as they are: a text of the back end may read like a translation key. */
  readonly plain = input(false);
  readonly choices = input.required<readonly Choice[]>();
  readonly several = input(false);
  readonly selection = input<readonly unknown[]>([]);
  /** With the values of what was chosen, or with nothing. */
  readonly close = input.required<(chosen?: readonly unknown[]) => void>();

  protected readonly many = MANY;
  protected readonly term = signal('');
  protected readonly found = computed(() => {
    const term = this.term().toLowerCase();
    if (!term) return this.choices();
    return this.choices().filter(({ text, isHeading }) => !isHeading && this.textOf(text).toLowerCase().includes(term));
  });
  protected readonly chosen = linkedSignal(() => this.selection());

  protected textOf(text: string): string {
    return this.plain() ? text : (this.texts.instant(text) as string);
  }

  /** In the order of the choices; what is not offered, but was chosen before, stays. */
  protected toggle(value: unknown): void {
    const before = this.chosen();
    const holds = (other: unknown) => (other === value ? !before.includes(value) : before.includes(other));
    const offered = this.choices().map((choice) => choice.value);
    this.chosen.set([...before.filter((other) => !offered.includes(other)), ...offered.filter(holds)]);
  }
}
