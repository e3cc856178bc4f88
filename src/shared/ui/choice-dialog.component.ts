import { ChangeDetectionStrategy, Component, input, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

export interface Choice {
  value: unknown;
  /** A translation key or a text. */
  text: string;
  /** Heads the choices below it and cannot be chosen. */
  isHeading?: boolean;
}

/** The dialog of a field with a few choices, of which one or several hold. */
@Component({
  selector: 'app-choice-dialog',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, TranslatePipe],
  template: `<h2>{{ title() | translate }}</h2>
    <div class="choices">
      @for (choice of choices(); track choice) {
        @if (choice.isHeading) {
          <h3>{{ choice.text | translate }}</h3>
        } @else if (several()) {
          <label>
            <input type="checkbox" [checked]="chosen().includes(choice.value)" (change)="toggle(choice.value)" />
            {{ choice.text | translate }}
          </label>
        } @else {
          <button
            type="button"
            [attr.aria-current]="chosen().includes(choice.value) || null"
            (click)="close()([choice.value])"
          >
            {{ choice.text | translate }}
          </button>
        }
      } @empty {
        <p>{{ 'lists.empty' | translate }}</p>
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
  /** A translation key. */
  readonly title = input.required<string>();
  readonly choices = input.required<readonly Choice[]>();
  readonly several = input(false);
  readonly selection = input<readonly unknown[]>([]);
  /** With the values of what was chosen, or with nothing. */
  readonly close = input.required<(chosen?: readonly unknown[]) => void>();

  protected readonly chosen = linkedSignal(() => this.selection());

  /** In the order of the choices; what is not offered, but was chosen before, stays. */
  protected toggle(value: unknown): void {
    const before = this.chosen();
    const holds = (other: unknown) => (other === value ? !before.includes(value) : before.includes(other));
    const offered = this.choices().map((choice) => choice.value);
    this.chosen.set([...before.filter((other) => !offered.includes(other)), ...offered.filter(holds)]);
  }
}
