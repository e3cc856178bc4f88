/*
 * Draws a week as a row of toggle buttons, with an arrow on either side, and writes the tapped day
 * to a two-way model. The arrows change nothing here: they emit -1 or 1, and the parent has to
 * answer with other `days`. Up to 767px of width the arrows move to a row above the days, with the
 * month between them; on wider screens the month is hidden. With `weekdaysOnly` the month and the
 * arrows are left out altogether and the buttons show bare weekday names.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  model,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBackOutline, chevronForwardOutline } from 'ionicons/icons';
import { CustomDateTimeFormatPipe } from '../pipes/custom-date-time-format.pipe';
import { dayInWords } from '../pipes/day-in-words';
import { LANGUAGE_TAG } from '../pipes/language-tag';

/**
 * Seven days of which one is chosen: `<app-week-bar [days]="weekOf(day(), 1)" [(day)]="day" (moved)="changeWeek($event)" />`.
 * Where the arrows lead is up to the screen.
 */
@Component({
  selector: 'app-week-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CustomDateTimeFormatPipe, IonIcon, TranslatePipe],
  template: `@if (!weekdaysOnly()) {
      <span class="month">{{ month() }}</span>
      <button
        class="arrow"
        type="button"
        [attr.aria-label]="'calendar.back' | translate"
        [disabled]="!back()"
        (click)="moved.emit(-1)"
      >
        <ion-icon [icon]="icons.back" aria-hidden="true" />
      </button>
    }
    @for (date of days(); track date) {
      <button
        type="button"
        [attr.aria-label]="date | customDateTimeFormat: (weekdaysOnly() ? 'dddd' : 'DDDD')"
        [attr.aria-pressed]="date === day()"
        [disabled]="disabled().includes(date)"
        (click)="day.set(date)"
      >
        {{ date | customDateTimeFormat: 'ddd' }}
        @if (!weekdaysOnly()) {
          <b>{{ date | customDateTimeFormat: 'd' }}</b>
        }
      </button>
    }
    @if (!weekdaysOnly()) {
      <button
        class="arrow"
        type="button"
        [attr.aria-label]="'calendar.forward' | translate"
        [disabled]="!forward()"
        (click)="moved.emit(1)"
      >
        <ion-icon [icon]="icons.forward" aria-hidden="true" />
      </button>
    }`,
  styles: `
    :host {
      display: grid;
      grid-auto-columns: minmax(0, 1fr);
      grid-auto-flow: column;
      align-items: center;
      padding: 4px;
      border-radius: var(--radius);
      background: var(--card);
      box-shadow: var(--shadow);
    }
    :host(:not([slot])) {
      margin-bottom: 16px;
    }
    .month {
      display: none;
    }
    button {
      display: grid;
      justify-items: center;
      align-content: center;
      min-height: 52px;
      padding: 4px 0;
      border: 0;
      border-radius: 10px;
      background: none;
      color: var(--muted);
      font: inherit;
      /* Large text grows as far as the days stay apart. */
      font-size: min(0.75rem, 4vw);
      font-weight: 600;
    }
    b {
      color: var(--ion-text-color);
      font-size: min(1.0625rem, 7.5vw);
      font-weight: 650;
    }
    /* A chosen day stays readable, though it may lie outside what can be chosen now. */
    button:disabled:not([aria-pressed='true']) {
      opacity: 0.4;
    }
    button:active {
      background: var(--pressed);
    }
    [aria-pressed='true'] {
      background: var(--ion-color-primary);
      color: #fff;
    }
    [aria-pressed='true'] b {
      color: inherit;
    }
    .arrow {
      color: var(--link);
      font-size: 1.375rem;
    }
    /* Nine buttons side by side would be too narrow for a finger: the arrows stand above the days. */
    @media (max-width: 767px) {
      :host {
        grid-template-columns: repeat(7, minmax(0, 1fr));
        grid-auto-flow: row;
      }
      .month {
        display: block;
        grid-area: 1 / 2 / auto / 7;
        font-weight: 650;
        text-align: center;
      }
      .arrow {
        grid-area: 1 / 1;
        min-height: 44px;
      }
      .arrow:last-child {
        grid-column: 7;
      }
    }
  `,
})
export class WeekBarComponent {
  /**
   * Called inside `month` and not here, so that the language is asked for when the month is worked
   * out.
   */
  private readonly language = inject(LANGUAGE_TAG);

  /** Seven days as "YYYY-MM-DD", as `weekOf` gives them. */
  readonly days = input.required<readonly string[]>();
  /**
   * May be undefined or lie outside `days`: then no button is pressed and `month` goes by the
   * middle of the week. Moving to another week does not change it, unless the parent does so.
   */
  readonly day = model<string>();
  /** Those of the days that cannot be chosen. */
  readonly disabled = input<readonly string[]>([]);
  /** Whether the arrows work. */
  readonly back = input(true);
  /**
   * Like `back` it merely disables its arrow, which keeps its place, so that the columns do not
   * shift. Without effect when `weekdaysOnly` leaves the arrows out.
   */
  readonly forward = input(true);
  /** For weeks that stand for every week: weekdays without dates and arrows. */
  readonly weekdaysOnly = input(false, { transform: booleanAttribute });
  /** By -1 or 1 week. */
  readonly moved = output<-1 | 1>();

  /** That of the chosen day. A week that holds none belongs to the month of its middle. */
  protected readonly month = computed(() => {
    // Index 3 is the fourth of seven days, so the fallback names the month to which at least four
    // of them belong. For 2027-02-28 to 2027-03-06 it is 2027-03-03, which gives March; with
    // 2027-02-28 chosen it is February. A list of fewer than four days has no such entry.
    const day = this.days().find((day) => day === this.day()) ?? this.days()[3];
    return dayInWords(day, this.language(), { month: 'long', year: 'numeric' });
  });
  /**
   * The template reaches nothing but members of the class, hence the imported icons are held here.
   */
  protected readonly icons = { back: chevronBackOutline, forward: chevronForwardOutline };
}
