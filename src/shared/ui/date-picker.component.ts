/*
 * Shows a stored time as text on a button and opens a modal with wheels to change it. Stored
 * values and limits are turned into wall time on the way in, and the chosen wall time is turned
 * back only when it is emitted. The picker keeps no value of its own: the text follows
 * `initialValue`, so a choice shows only once the parent has passed it back in.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendarOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../core/date-time-helper';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import { clampWallTime, formatWallTime, fromWallTime, toWallTime } from '../pipes/wall-time';
import { DateChoiceComponent, type DateChoice } from './date-choice.component';
import { FieldComponent } from './field.component';
import { datePattern } from './date-pattern';
import { answerOf } from './window-answer';

/**
 * Shared by all pickers so that each button gets its own id, which `aria-labelledby` needs to read
 * the field's label and then the button's own text.
 */
let pickers = 0;

/**
 * Shows a day or a time and lets the user choose another. It takes every stored form and gives ISO 8601 with the
 * user's offset: who stores a time converts it to UTC, who stores a day keeps the first ten characters.
 */
@Component({
  selector: 'app-date-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, TranslatePipe],
  template: `<button
    type="button"
    aria-haspopup="dialog"
    [id]="id"
    [class.disabled]="disabled()"
    [attr.aria-labelledby]="field && field.labelId + ' ' + id"
    [attr.aria-label]="showText() ? null : ('buttons.select' | translate)"
    (click)="open()"
  >
    @if (showText()) {
      <span [class]="inputClass()" [class.placeholder]="!text()">{{ text() || placeholder() }}</span>
    }
    @if (showIcon()) {
      <ion-icon name="calendar-outline" aria-hidden="true" />
    }
  </button>`,
  styleUrl: './date-picker.component.scss',
})
export class DatePickerComponent {
  private readonly modals = inject(ModalController);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly texts = inject(TranslateService);
  protected readonly field = inject(FieldComponent, { optional: true });
  protected readonly id = `date-${pickers++}`;
  private isOpen = false;

  readonly initialValue = input<string | null | undefined>('');
  readonly placeholder = input('');
  readonly showIcon = input(true);
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly showText = input(true);
  /** Without one of its own, a time follows the date. */
  readonly displayFormat = input<string>();
  readonly inputClass = input('');
  readonly presentation = input<DateChoice['presentation']>('date');
  readonly min = input<string | null>();
  readonly max = input<string | null>();
  readonly isClearable = input(true);
  readonly hasSelected = output<string>();

  protected readonly text = computed(() => {
    const date = this.language() === 'en' ? 'MMM DD, YYYY' : 'll';
    // A format from outside is in the framework's letters and has to be converted: "yyyy-MM-dd"
    // becomes "YYYY-MM-DD". The default ones are already in the letters of the date library.
    const format = this.displayFormat();
    const own = this.presentation() === 'date' ? date : `${date} HH:mm`;
    return formatWallTime(toWallTime(this.initialValue() ?? ''), format ? datePattern(format) : own);
  });

  constructor() {
    addIcons({ calendarOutline });
  }

  async open(): Promise<void> {
    if (this.isOpen) return;
    // Set before the first await, so that a second tap while the modal is being created opens
    // nothing.
    this.isOpen = true;
    try {
      const min = toWallTime(this.min() ?? '');
      const max = toWallTime(this.max() ?? '');
      const now = toWallTime(DateTimeHelper.utcSqlDateTimeString());
      // Without a value the lower limit comes before the present: with a `min` of 2020-01-01 the
      // wheels start there, not today. A plain day needs only the first ten characters of now.
      const start =
        toWallTime(this.initialValue() ?? '') || min || (this.presentation() === 'date' ? now.slice(0, 10) : now);
      const choice: DateChoice = {
        // The wheels show nothing beyond their limits, and what they show is what is chosen.
        value: clampWallTime(start, min, max),
        min: min || undefined,
        // Without a limit of ours they end with this year.
        max: max || `${DateTimeHelper.localYear() + 50}-12-31`,
        presentation: this.presentation(),
        disabled: this.disabled(),
        isClearable: this.isClearable(),
        language: this.language(),
        // `modal` is declared further down, which works because this runs only on a tap in the
        // open dialog.
        close: (wall) => void modal.dismiss(wall),
      };
      const modal = await this.modals.create({
        component: DateChoiceComponent,
        componentProps: { choice },
        cssClass: 'dialog',
        htmlAttributes: { 'aria-label': this.field?.labelText() ?? this.texts.instant('buttons.select') },
      });
      const { data } = await answerOf<string | undefined>(modal);
      // Undefined means that the user left without choosing. An empty text means clear, and it is
      // emitted as it is, without conversion. A disabled picker still opens to show its value but
      // emits nothing.
      if (data !== undefined && !choice.disabled) this.hasSelected.emit(data && fromWallTime(data));
    } finally {
      // Also reached when creating the modal fails; otherwise the button would stay dead.
      this.isOpen = false;
    }
  }
}
