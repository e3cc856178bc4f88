import type { CancelTimer, Timers } from '../../core/timers';

export interface TaskQueueOptions {
  timers: Timers;
  /** Runs one task and tells whether it is over. If not, it runs again after `retryDelay`. Must not reject. */
  process(id: string): Promise<boolean>;
  /** Asked before a task starts. As long as it says no, it is asked again after `readyDelay`. */
  ready(): boolean;
  /** The turn of a task is over. */
  ended(): void;
  retryDelay: number;
  readyDelay: number;
}

interface Task {
  id: string;
  priority: number;
  order: number;
  /** Failed a while ago and waits for its next try. */
  delayed: boolean;
}

/**
 * Runs one task at a time, the highest priority first, equal priorities in the order pushed. It knows tasks by their
 * ids alone and starts paused. Delays are timers, not times of day, so that no setting of the device's clock makes them
 * longer.
 */
export class TaskQueue {
  private readonly waiting = new Map<string, Task>();
  private running?: Task;
  private paused = true;
  private pushed = 0;
  private cancelTurn: CancelTimer = () => undefined;

  constructor(private readonly options: TaskQueueOptions) {}

  /** Tasks that wait or run. */
  get size(): number {
    return this.waiting.size + (this.running && !this.waiting.has(this.running.id) ? 1 : 0);
  }

  /** A task that waits already is not doubled: it is due now. One that runs has another turn afterwards. */
  push(id: string, priority: number): void {
    this.waiting.set(id, { id, priority, order: this.pushed++, delayed: false });
    this.planTurn();
  }

  /** The running task goes on to its end. */
  pause(): void {
    this.paused = true;
  }

  resume(): void {
    this.paused = false;
    this.planTurn();
  }

  /** What waits for its next try is due now. */
  hurry(): void {
    for (const task of this.waiting.values()) task.delayed = false;
    this.planTurn();
  }

  private planTurn(delay = 0): void {
    this.cancelTurn();
    this.cancelTurn = this.options.timers.after(delay, () => this.takeTurn());
  }

  private async takeTurn(): Promise<void> {
    if (this.paused || this.running) return;
    const task = this.next();
    if (!task) return;
    if (!this.options.ready()) return this.planTurn(this.options.readyDelay);
    this.waiting.delete(task.id);
    this.running = task;
    const isOver = await this.options.process(task.id);
    if (!isOver) this.handBack(task);
    this.running = undefined;
    this.planTurn();
    this.options.ended();
  }

  private next(): Task | undefined {
    let next: Task | undefined;
    for (const task of this.waiting.values()) {
      if (!task.delayed && (!next || comesBefore(task, next))) next = task;
    }
    return next;
  }

  private handBack(failed: Task): void {
    const task = { ...failed, delayed: true };
    this.waiting.set(task.id, task);
    this.options.timers.after(this.options.retryDelay, () => {
      task.delayed = false;
      this.planTurn();
    });
  }
}

const comesBefore = (a: Task, b: Task) => a.priority > b.priority || (a.priority === b.priority && a.order < b.order);
