import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { heart, heartOutline } from 'ionicons/icons';

/** Marks a favourite, or shows only these. */
@Component({
  selector: 'app-heart',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `<ion-button
    fill="clear"
    [attr.aria-pressed]="on()"
    [attr.aria-label]="(label() | translate) + ' ' + (name() ?? '')"
    (click)="tapped.emit()"
  >
    <ion-icon slot="icon-only" aria-hidden="true" [icon]="on() ? full : empty" />
  </ion-button>`,
  styles: `
    ion-button {
      --padding-start: 0;
      --padding-end: 0;
      width: 44px;
    }
    ion-icon {
      color: var(--muted);
    }
    [aria-pressed='true'] ion-icon {
      color: var(--bad);
    }
  `,
})
export class HeartComponent {
  readonly on = input(false, { transform: booleanAttribute });
  /** A translation key. */
  readonly label = input('sections.favourite');
  /** Whose heart it is. */
  readonly name = input<string | null>();
  readonly tapped = output<void>();

  protected readonly full = heart;
  protected readonly empty = heartOutline;
}
