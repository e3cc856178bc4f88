import type { CancelTimer, Timers } from '../../core/timers';

export interface TaskQueueOptions {
  timers: Timers;
  /** Runs one task and tells whether it is over. If not, it runs again after about `retryDelay`. Must not reject. */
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
  /** Its place in the line. What has failed gets a new one. */
  order: number;
  /** How often it has failed. */
  failures: number;
  /** Failed a while ago and waits for its next try. */
  delayed: boolean;
}

/**
 * Runs one task at a time, the highest priority first, equal priorities in the order pushed. What has failed lines up again
 * behind all others, whatever its priority: a synchronisation that does not get through keeps no edit here, and edits that
 * never get through keep no synchronisation away.
 *
 * It knows tasks by their ids alone and starts paused. Delays are timers, not times of day, so that no setting of the
 * device's clock makes them longer.
 */
export class TaskQueue {
  private readonly waiting = new Map<string, Task>();
  private running?: Task;
  private paused = true;
  private last = 0;
  private cancelTurn: CancelTimer = () => undefined;

  constructor(private readonly options: TaskQueueOptions) {}

  /** Tasks that wait or run. */
  get size(): number {
    return this.waiting.size + (this.running && !this.waiting.has(this.running.id) ? 1 : 0);
  }

  /** A task that waits already is not doubled: it is due now. One that runs has another turn afterwards. */
  push(id: string, priority: number, failures = 0): void {
    this.waiting.set(id, { id, priority, order: this.last++, failures, delayed: false });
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
    for (const task of this.waiting.values()) this.endPause(task);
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
      if (!task.delayed && !this.isHeldBack(task) && (!next || comesBefore(task, next))) next = task;
    }
    return next;
  }

  private handBack(failed: Task): void {
    const task = { ...failed, order: this.last++, failures: failed.failures + 1, delayed: true };
    this.waiting.set(task.id, task);
    this.options.timers.after(this.options.retryDelay * delayFactor(task), () => {
      this.endPause(task);
      this.planTurn();
    });
  }

  private endPause(task: Task): void {
    // Also behind what is less important and failed after it.
    if (task.delayed && this.lessImportant(task).length) task.order = this.last++;
    task.delayed = false;
  }

  /**
   * Whether it has to wait for others that end their own pause soon. Else a synchronisation would use up each moment in which
   * there is a network, and edits would be tried right after it, when there is none.
   */
  private isHeldBack(task: Task): boolean {
    return task.failures > 0 && this.lessImportant(task).some(({ delayed, order }) => delayed && order < task.order);
  }

  private lessImportant({ priority }: Task): Task[] {
    return [...this.waiting.values()].filter((task) => task.priority < priority);
  }
}

/** Short and long pauses in turn. Where the network comes and goes each minute, equal ones would meet a gap each time. */
const delayFactor = ({ failures }: Task) => (failures === 1 ? 1 : failures % 2 ? 1.5 : 0.5);

function comesBefore(a: Task, b: Task): boolean {
  const hasFailed = a.failures > 0;
  if (hasFailed !== b.failures > 0) return !hasFailed;
  if (!hasFailed && a.priority !== b.priority) return a.priority > b.priority;
  return a.order < b.order;
}
