import { computed, Injectable, signal } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { addDays, weekOf } from '../../../../shared/ui/week-days';

export type AgendaMode = 'week' | 'month';

/** Which day the agenda shows, and how: who comes back finds it as it was. Days are those of the user. */
@Injectable({ providedIn: 'root' })
export class AgendaService {
  private readonly today = signal(DateTimeHelper.localSqlDateString());

  readonly day = signal(this.today());
  readonly mode = signal<AgendaMode>('week');
  /** From Sunday. */
  readonly week = computed(() => weekOf(this.day(), 0));
  readonly isOver = computed(() => this.day() < this.today());

  /** The app stays open for days: who was on today's page is on today's page again. */
  renewToday(): void {
    const today = DateTimeHelper.localSqlDateString();
    if (this.day() === this.today()) this.day.set(today);
    this.today.set(today);
  }

  /** To the Monday of another week. */
  moveWeeks(by: number): void {
    this.day.set(addDays(this.week()[1], 7 * by));
  }

  showDay(day: string): void {
    this.day.set(day);
    this.mode.set('week');
  }
}
