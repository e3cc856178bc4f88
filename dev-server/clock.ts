/** The back end's own clock. Tests and journeys move it; the device's clock never does. */
export class BackendClock {
  private ahead = 0;

  constructor(private readonly source: () => number = Date.now) {}

  /** Milliseconds. */
  now(): number {
    return this.source() + this.ahead;
  }

  /** As the rows carry it: UTC, "YYYY-MM-DD HH:mm:ss". */
  text(): string {
    return new Date(this.now()).toISOString().slice(0, 19).replace('T', ' ');
  }

  /** Moves on, or back with a negative number. */
  move(seconds: number): void {
    this.ahead += seconds * 1000;
  }

  /** From now on the clock shows this instant (milliseconds) and runs on from there. */
  set(instant: number): void {
    this.ahead = instant - this.source();
  }
}
