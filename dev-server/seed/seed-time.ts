import { fromZone, toZone } from '../../src/core/time-zone';

const DAY = 86_400_000;

/** Some days from the first to the last, "YYYY-MM-DD". */
export interface Period {
  start: string;
  end: string;
  /** Mondays to Fridays. */
  workdays: string[];
}

/** Dates of generated rows, told from the back end's time at its start. Days are those of a time zone. */
export class SeedTime {
  private readonly texts = new Map<number, string>();
  /** Reads the wall clock of the zone in UTC. */
  private readonly today: Date;

  constructor(
    private readonly now: number,
    private readonly zone = 'UTC',
  ) {
    this.today = toZone(now, zone).toDate();
  }

  in(zone: string): SeedTime {
    return new SeedTime(this.now, zone);
  }

  /** "YYYY-MM-DD HH:mm:ss", this many days ago, or ahead with a negative number. */
  ago(days: number): string {
    let text = this.texts.get(days);
    if (!text) {
      text = new Date(this.now - days * DAY).toISOString().slice(0, 19).replace('T', ' ');
      this.texts.set(days, text);
    }
    return text;
  }

  day(daysAgo: number): string {
    return new Date(+this.today - daysAgo * DAY).toISOString().slice(0, 10);
  }

  /** "YYYY-MM-DD HH:mm:ss" in UTC, when the clock of the zone shows this. */
  at(day: string, clock: string): string {
    return fromZone(`${day} ${clock}`, this.zone).format('YYYY-MM-DD HH:mm:ss');
  }

  /** A row written that many days ago, and changed once on the way to today. */
  written(daysAgo: number): { created_at: string; updated_at: string } {
    return { created_at: this.ago(daysAgo), updated_at: this.ago(daysAgo * 0.4) };
  }

  /** The week (from Monday) that lies so many weeks ahead. */
  week(ahead: number): Period {
    const { today } = this;
    const monday = today.getUTCDate() - ((today.getUTCDay() + 6) % 7) + 7 * ahead;
    return period(
      Date.UTC(today.getUTCFullYear(), today.getUTCMonth(), monday),
      Date.UTC(today.getUTCFullYear(), today.getUTCMonth(), monday + 6),
    );
  }

  month(ahead: number): Period {
    const { today } = this;
    return period(
      Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + ahead, 1),
      Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + ahead + 1, 0),
    );
  }
}

function period(first: number, last: number): Period {
  const text = (instant: number) => new Date(instant).toISOString().slice(0, 10);
  const workdays: string[] = [];
  for (let day = first; day <= last; day += DAY) {
    if (new Date(day).getUTCDay() % 6) workdays.push(text(day));
  }
  return { start: text(first), end: text(last), workdays };
}
