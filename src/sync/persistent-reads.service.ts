import { inject, Injectable } from '@angular/core';
import { filter, firstValueFrom, merge, Observable } from 'rxjs';
import { clock } from '../core/clock';
import { Timers } from '../core/timers';
import type { HttpFailure } from '../platform/native-http';
import { NetworkState } from '../platform/network-state';
import { isConnectionLost } from './remote-api.service';

/** Where the network comes and goes every few seconds, a few tries would all meet a gap. */
const LONGEST_PAUSE = 4000;
/** Milliseconds for which a lost answer is asked for again: a synchronisation that fails has to begin anew. */
const PATIENCE = 120_000;

/** Asks again for what got lost on its way, since a synchronisation that has to begin anew would never end on a weak network. */
@Injectable({ providedIn: 'root' })
export class PersistentReads {
  private readonly network = inject(NetworkState);
  private readonly timers = inject(Timers);
  /** Where asking again was in vain. The next run does not wait there once more, unless something comes first. */
  private readonly silent = new Set<string>();
  /**
   * Failures that were waited for in vain. Each read is asked again, and so is the step that it belongs to, which would
   * otherwise begin to wait once more.
   */
  private readonly waitedFor = new WeakSet<object>();
  /** How many synchronisations run. Whoever else reads tells his user at once. */
  running = 0;

  /** `name` is that of what is asked, such as its address. */
  async read<Answer>(name: string, ask: () => Promise<Answer>): Promise<Answer> {
    let end: number | undefined;
    for (let pause = 1000; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
      try {
        const answer = await ask();
        this.silent.delete(name);
        return answer;
      } catch (failure) {
        const error = failure as HttpFailure;
        if (!this.running || !isConnectionLost(error) || this.waitedFor.has(error)) throw error;
        end ??= clock.now() + PATIENCE;
        if (this.silent.has(name) || clock.now() + pause > end) {
          this.silent.add(name);
          this.waitedFor.add(error);
          throw error;
        }
      }
      await this.pause(pause);
    }
  }

  /** Ends at once when the network returns. */
  private async pause(milliseconds: number): Promise<void> {
    const over = new Observable<true>((timer) => this.timers.after(milliseconds, () => timer.next(true)));
    await firstValueFrom(merge(over, this.network.changes$.pipe(filter((isOnline) => isOnline))));
  }
}
