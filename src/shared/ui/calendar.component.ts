import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  type TemplateRef,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBackOutline, chevronForwardOutline } from 'ionicons/icons';
import { dayjs } from '../../core/time-zone';
import { dayInWords } from '../pipes/day-in-words';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import {
  dayMovedBy,
  daysShown,
  eventsByDay,
  placeEvents,
  type CalendarEvent,
  type CalendarMode,
} from './calendar-days';
import { currentDay } from './current-day';

/** One cell of a month. */
export interface CalendarDay<Event> {
  /** "YYYY-MM-DD" */
  date: string;
  isToday: boolean;
  isOtherMonth: boolean;
  events: Event[];
}

/** A day of a month, or a half hour of a week or day, with what is in it. */
export interface CalendarTime<Event> {
  time: string;
  events: Event[];
}

const HALF_HOUR = 30;
/** In minutes; earlier and later events widen the day. */
const WORKDAY = { from: 8 * 60, to: 18 * 60 };
/** In pixels: narrower, an event could not be hit. */
const NARROWEST = 40;
const SWIPE = 60;
const MONTH = { month: 'long', year: 'numeric' } as const;
const TITLES: Record<CalendarMode, Intl.DateTimeFormatOptions> = {
  month: MONTH,
  week: MONTH,
  day: { ...MONTH, day: '2-digit' },
};

/**
 * A month, a week or a day of events: `<app-calendar [mode]="mode()" [events]="visits()" [(day)]="day" />`. The arrows of
 * its title and a swipe move on, and nothing is read here: `daysShown` tells which days the events are wanted for.
 * A template in `cell` draws what a month shows of a day below its number; without one, days with events are filled.
 */
@Component({
  selector: 'app-calendar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, NgTemplateOutlet, TranslatePipe],
  templateUrl: './calendar.component.html',
  styleUrl: './calendar.component.scss',
  host: { '(pointerdown)': 'swipeFrom = $event.clientX', '(pointerup)': 'endSwipe($event.clientX)' },
})
export class CalendarComponent<Event extends CalendarEvent> {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly today = currentDay();

  readonly mode = input<CalendarMode>('month');
  readonly events = input<readonly Event[]>([]);
  /** The period that holds it is shown. */
  readonly day = model.required<string>();
  /** The day that is marked. */
  readonly selected = input<string>();
  readonly firstWeekday = input<0 | 1>(1);
  readonly cell = input<TemplateRef<{ $implicit: CalendarDay<Event> }>>();
  readonly timeSelected = output<CalendarTime<Event>>();
  readonly eventSelected = output<Event>();
  /** Events of a week or day that found no room side by side. */
  readonly crowdSelected = output<CalendarTime<Event>>();

  protected readonly icons = { back: chevronBackOutline, forward: chevronForwardOutline };
  private readonly width = signal(0);
  private readonly dates = computed(() => daysShown(this.mode(), this.day(), this.firstWeekday()));
  private readonly byDay = computed(() => eventsByDay(this.events(), this.dates()));

  protected readonly title = computed(() => {
    // A week belongs to the month of its middle, as its number does.
    const day = this.mode() === 'week' ? this.dates()[3] : this.day();
    // On a narrow phone the week takes the next line, not a part of the month.
    return this.inWords(day, TITLES[this.mode()]).replaceAll(' ', '\u00a0');
  });
  protected readonly week = computed(() => dayjs.utc(this.dates()[3]).isoWeek());

  protected readonly days = computed<CalendarDay<Event>[]>(() => {
    const today = this.today();
    const month = this.day().slice(0, 7);
    return this.dates().map((date) => ({
      date,
      isToday: date === today,
      isOtherMonth: this.mode() === 'month' && date.slice(0, 7) !== month,
      events: this.byDay().get(date)!,
    }));
  });

  /** The hours of a week or day, in minutes. */
  private readonly hours = computed(() => {
    const timed = this.days().flatMap(({ date, events }) =>
      events.filter(({ allDay, start, end }) => !allDay && start.startsWith(date) && end.startsWith(date)),
    );
    const hour = (time: string) => Number(time.slice(11, 13)) * 60;
    return {
      from: Math.min(WORKDAY.from, ...timed.map(({ start }) => hour(start))),
      to: Math.max(WORKDAY.to, ...timed.map(({ end }) => hour(end) + (end.slice(14, 16) === '00' ? 0 : 60))),
    };
  });
  protected readonly parts = computed(() => {
    const { from, to } = this.hours();
    return Array.from({ length: (to - from) / HALF_HOUR }, (_, part) => clockTime(from + part * HALF_HOUR));
  });
  protected readonly columns = computed(() => {
    const { from, to } = this.hours();
    const room = Math.max(1, Math.floor((this.width() - NARROWEST) / this.dates().length / NARROWEST));
    const share = (minutes: number) => (100 * minutes) / (to - from);
    return this.days().map((day) => ({
      ...day,
      boxes: placeEvents(day.date, day.events, { from, to, room }).map((box) => ({
        events: box.events,
        time: `${day.date}T${clockTime(box.start)}:00`,
        top: share(box.start - from),
        height: share(box.end - box.start),
        left: (100 * box.column) / box.columns,
        width: 100 / box.columns,
      })),
    }));
  });

  protected swipeFrom = 0;
  private isSwiped = false;

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const observer = new ResizeObserver(() => this.width.set(host.clientWidth));
    afterNextRender(() => observer.observe(host));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  protected move(by: 1 | -1): void {
    this.day.set(dayMovedBy(this.mode(), this.day(), by));
  }

  /** A whole day is meant from its first working hour. */
  protected selectDay({ date, events }: CalendarDay<Event>): void {
    if (this.isSwiped) return;
    this.day.set(date);
    this.timeSelected.emit({ time: `${date}T${clockTime(WORKDAY.from)}:00`, events });
  }

  /** An event covers its half hours, unless it leaves a part of their width free. */
  protected selectPart({ date, events }: CalendarDay<Event>, part: string): void {
    if (this.isSwiped) return;
    const time = `${date}T${part}:00`;
    const end = dayjs.utc(time).add(HALF_HOUR, 'minute').format('YYYY-MM-DDTHH:mm:ss');
    const within = events.filter((event) => !event.allDay && event.start < end && event.end > time);
    this.timeSelected.emit({ time, events: within });
  }

  protected selectBox({ time, events }: CalendarTime<Event>): void {
    if (this.isSwiped) return;
    if (events.length === 1) this.eventSelected.emit(events[0]);
    else this.crowdSelected.emit({ time, events });
  }

  protected endSwipe(x: number): void {
    const by = x - this.swipeFrom;
    if (Math.abs(by) < SWIPE) return;
    this.move(by < 0 ? 1 : -1);
    // The finger leaves a button, which must not count as tapped.
    this.isSwiped = true;
    setTimeout(() => (this.isSwiped = false));
  }

  protected format(day: string, pattern: string): string {
    return dayjs.utc(day).locale(this.language()).format(pattern);
  }

  /** With the month in words, in the order that the language has. */
  protected inWords(day: string, parts?: Intl.DateTimeFormatOptions): string {
    return dayInWords(day, this.language(), parts);
  }
}

const clockTime = (minutes: number) =>
  `${String(Math.floor(minutes / 60)).padStart(2, '0')}:${String(minutes % 60).padStart(2, '0')}`;
