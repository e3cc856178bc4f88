import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** An icon with its label in `app-action-bar`. With a `link` it goes there, else it tells when it is `tapped`. */
@Component({
  selector: 'app-action',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, RouterLink, TranslatePipe],
  template: `@if (!disabled() && link(); as link) {
      <a [routerLink]="link" [attr.aria-label]="spoken()">
        <ion-icon [icon]="icon()" [style.color]="tint()" aria-hidden="true" /><span>{{ label() | translate }}</span>
      </a>
    } @else {
      <button type="button" [attr.aria-label]="spoken()" [disabled]="disabled()" (click)="tapped.emit()">
        <ion-icon [icon]="icon()" [style.color]="tint()" aria-hidden="true" /><span>{{ label() | translate }}</span>
      </button>
    }`,
  styles: `
    :host {
      flex: 0 1 160px;
      min-width: 0;
    }
    a,
    button {
      display: grid;
      justify-items: center;
      align-content: center;
      gap: 2px;
      box-sizing: border-box;
      width: 100%;
      min-height: 56px;
      padding: 6px 4px;
      border: 0;
      background: none;
      color: var(--link);
      font: inherit;
      font-size: 0.75rem;
      font-weight: 600;
      line-height: 1.2;
      text-align: center;
      text-decoration: none;
    }
    a:active,
    button:active {
      background: var(--pressed);
    }
    a:focus-visible,
    button:focus-visible {
      outline-offset: -3px;
    }
    button:disabled {
      color: var(--muted);
      opacity: 0.6;
    }
    ion-icon {
      font-size: 1.5rem;
    }
    /* Names of any length leave the list its place. */
    span {
      display: -webkit-box;
      max-width: 100%;
      overflow: hidden;
      hyphens: auto;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class ActionComponent {
  /** A translation key. */
  readonly label = input.required<string>();
  /** What screen readers say, where the label alone does not tell what a tap does. */
  readonly spoken = input<string | null>(null);
  /** One of the UI kit's icons, by its drawing. */
  readonly icon = input.required<string>();
  readonly link = input<string | unknown[] | null>();
  /** Colour of the icon, where it shows what was chosen. */
  readonly tint = input<string>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly tapped = output<void>();
}
