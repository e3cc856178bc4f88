/*
 * Draws one button for each option and emits the value of the tapped one; it keeps no selection of
 * its own. The parent passes the options and the chosen values, so a mark changes only when a new
 * list of chosen values comes in. The same buttons take the roles and icons of checkboxes or of
 * radio buttons, depending on whether several answers are allowed.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkbox, radioButtonOff, radioButtonOn, squareOutline } from 'ionicons/icons';

/**
 * The value has to be unique within a list: the loop tracks by it and the mark is looked up by it.
 */
export interface AnswerOption {
  value: string;
  text: string;
}

/** More of them scroll in a box. */
const SHOWN_IN_FULL = 5;

/** The answers to choose from, one or several. A tap on a chosen one takes it back. */
@Component({
  selector: 'app-answer-options',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon],
  template: `@for (option of options(); track option.value) {
    @let isChosen = chosen().includes(option.value);
    <button
      type="button"
      [attr.role]="several() ? 'checkbox' : 'radio'"
      [attr.aria-checked]="isChosen"
      (click)="tapped.emit(option.value)"
    >
      <ion-icon
        [icon]="
          several()
            ? isChosen
              ? icons.checkbox
              : icons.squareOutline
            : isChosen
              ? icons.radioButtonOn
              : icons.radioButtonOff
        "
        aria-hidden="true"
      />
      <span>{{ option.text }}</span>
    </button>
  }`,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      border: 1px solid var(--control-line);
      border-radius: 8px;
      background: #fff;
    }
    :host(.many) {
      max-height: 248px;
      overflow-y: auto;
    }
    button {
      display: flex;
      align-items: center;
      gap: 12px;
      box-sizing: border-box;
      width: 100%;
      min-height: 44px;
      padding: 8px 12px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      overflow-wrap: anywhere;
    }
    button + button {
      border-top: 1px solid var(--line);
    }
    button:active {
      background: var(--pressed);
    }
    button:focus-visible {
      outline-offset: -3px;
    }
    ion-icon {
      flex: none;
      color: var(--muted);
      font-size: 1.375rem;
    }
    [aria-checked='true'] ion-icon {
      color: var(--ion-color-primary);
    }
  `,
  host: { '[attr.role]': "several() ? 'group' : 'radiogroup'", '[class.many]': 'options().length > max' },
})
export class AnswerOptionsComponent {
  readonly options = input.required<readonly AnswerOption[]>();
  /**
   * Compared as exact text. A value that no option has marks nothing.
   */
  readonly chosen = input.required<readonly string[]>();
  readonly several = input(false, { transform: booleanAttribute });
  /**
   * Emits for a chosen option just as for any other; the parent decides what the tap changes.
   */
  readonly tapped = output<string>();

  protected readonly icons = { checkbox, radioButtonOff, radioButtonOn, squareOutline };
  /**
   * Five options are still shown at full height. A sixth sets the class "many", which caps the box
   * at 248px.
   */
  protected readonly max = SHOWN_IN_FULL;
}
