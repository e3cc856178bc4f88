/** Dates of generated rows, told from the back end's time at its start. */
export class SeedTime {
  private readonly texts = new Map<number, string>();

  constructor(private readonly now: number) {}

  /** "YYYY-MM-DD HH:mm:ss", this many days ago, or ahead with a negative number. */
  ago(days: number): string {
    let text = this.texts.get(days);
    if (!text) {
      text = new Date(this.now - days * 86_400_000).toISOString().slice(0, 19).replace('T', ' ');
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
}
