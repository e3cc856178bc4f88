import { computed, effect, inject, signal, untracked, type Signal } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import type { ListState } from '../ui/list-state.component';
import { afterWrites, touches } from './after-writes';
import { pageVisibility } from './page-visibility';

export interface LiveReadOptions<Value> {
  /** The signals that it asks before its first `await` start it anew when they change. */
  read: () => Promise<Value>;
  /** While it is false nothing is read and the screen shows that it is loading, such as before the record is known. */
  isReady?: () => boolean;
  /** Writes to these tables renew what was read. */
  tables?: string[];
  /** So do writes to these rows, whatever their table. */
  uuids?: () => string[];
}

export interface LiveRead<Value> {
  /** Nothing before the first answer. */
  readonly value: Signal<Value | undefined>;
  /** For `app-list-state`, which shows what stands in place of the value. */
  readonly state: Signal<ListState>;
  reload(): Promise<void>;
}

/**
 * What a screen reads from the database and keeps up to date while it is in view. Call it where a field is declared.
 * An older answer never replaces a newer one, and a renewal that fails leaves what is shown.
 */
export function liveRead<Value>(options: LiveReadOptions<Value>): LiveRead<Value> {
  const { read, isReady = () => true, tables = [], uuids = () => [] } = options;
  const logger = inject(LoggerService);
  const answer = signal<{ value?: Value; state: 'loading' | 'failed' | 'ready' }>({ state: 'loading' });
  let latest = 0;
  /** Answers to earlier reads come too late. */
  let oldestWanted = 0;
  let isVisible = true;

  async function run(isRenewal: boolean): Promise<void> {
    const turn = ++latest;
    if (!isRenewal) oldestWanted = turn;
    const isAsked = isReady();
    if (!isAsked || untracked(answer).state === 'failed') answer.set({ state: 'loading' });
    if (!isAsked) return;
    try {
      const value = await read();
      if (turn < oldestWanted) return;
      oldestWanted = turn;
      answer.set({ value, state: 'ready' });
    } catch (error) {
      if (turn < oldestWanted) return;
      void logger.error('A screen could not read its data.', { section: 'live-read', tables, error: String(error) });
      if (!isRenewal || answer().state !== 'ready') answer.set({ state: 'failed' });
    }
  }
  const reload = () => untracked(() => run(true));

  effect(() => void run(false));
  afterWrites(
    (written) => isVisible && (touches(written, tables) || uuids().some((uuid) => uuid in written)),
    // A window that closes stays as it is. What comes back to view is read again anyway.
    () => isVisible && void reload(),
  );
  pageVisibility(
    () => {
      if (!isVisible) void reload();
      isVisible = true;
    },
    () => (isVisible = false),
  );

  return {
    value: computed(() => answer().value),
    state: computed(() => {
      const { value, state } = answer();
      const isEmpty = value == null || (Array.isArray(value) && !value.length);
      return state === 'ready' && isEmpty ? 'empty' : state;
    }),
    reload,
  };
}
