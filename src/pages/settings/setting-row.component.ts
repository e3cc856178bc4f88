/*
 * Draws a settings row as a full-width button with a translated title, an optional second line and
 * a chevron. Texts and state come in through inputs, and a tap goes out through an output, so the
 * parent decides what it starts. A disabled row emits nothing, since the browser sends no click
 * for a disabled button. The host drops its title attribute, because a title written in the
 * parent's template would otherwise show its untranslated key as a tooltip.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';

/** A row of a settings card that starts something. */
@Component({
  selector: 'app-setting-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, TranslatePipe],
  template: `<button type="button" [disabled]="disabled()" (click)="tapped.emit()">
    <span class="text">
      <span>{{ title() | translate }}</span>
      @if (detail()) {
        <small>{{ detail() }}</small>
      }
    </span>
    <ion-icon name="chevron-forward" aria-hidden="true" />
  </button>`,
  styles: `
    :host {
      display: block;
      margin: 0 calc(-1 * var(--inset, 0px));
    }
    :host(:not(:first-of-type)) {
      border-top: 1px solid var(--line);
    }
    :host(:last-child) {
      margin-bottom: -16px;
    }
    button {
      display: flex;
      align-items: center;
      gap: 12px;
      width: 100%;
      min-height: 56px;
      padding: 10px var(--inset, 20px);
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    button:active {
      background: var(--pressed);
    }
    button:disabled {
      color: var(--muted);
    }
    button:focus-visible {
      outline-offset: -3px;
    }
    .text {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    small {
      display: block;
      margin-top: 2px;
      color: var(--muted);
      font-size: 0.8125rem;
    }
    ion-icon {
      flex: none;
      color: #8795a1;
      font-size: 1.125rem;
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class SettingRowComponent {
  /** A translation key or a text. */
  readonly title = input.required<string>();
  /** A text as it stands. */
  readonly detail = input<string | null>();
  /**
   * The bare attribute counts as well: disabled without a value arrives as an empty string and
   * becomes true, while the string 'false' becomes false.
   */
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly tapped = output<void>();

  constructor() {
    // The template names the icon by a string, so ion-icon finds it only after this registration.
    addIcons({ chevronForward });
  }
}
