const DAY = 86_400_000;

/** Some days from the first to the last, "YYYY-MM-DD". */
export interface Period {
  start: string;
  end: string;
  /** Mondays to Fridays. */
  workdays: string[];
}

/** Dates of generated rows, told from the back end's time at its start. */
export class SeedTime {
  private readonly texts = new Map<number, string>();

  constructor(private readonly now: number) {}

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
    return this.ago(daysAgo).slice(0, 10);
  }

  /** A row written that many days ago, and changed once on the way to today. */
  written(daysAgo: number): { created_at: string; updated_at: string } {
    return { created_at: this.ago(daysAgo), updated_at: this.ago(daysAgo * 0.4) };
  }

  /** The week (from Monday) that lies so many weeks ahead. */
  week(ahead: number): Period {
    const today = new Date(this.now);
    const monday = today.getUTCDate() - ((today.getUTCDay() + 6) % 7) + 7 * ahead;
    return period(
      Date.UTC(today.getUTCFullYear(), today.getUTCMonth(), monday),
      Date.UTC(today.getUTCFullYear(), today.getUTCMonth(), monday + 6),
    );
  }

  month(ahead: number): Period {
    const today = new Date(this.now);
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
