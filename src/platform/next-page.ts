import { Injectable } from '@angular/core';

const PREFIX = 'left.';

/**
 * What a page leaves to the one that is loaded in its place. It needs no time, and works also where the store of small
 * values cannot be reached any more.
 */
@Injectable({ providedIn: 'root' })
export class NextPage {
  leave(key: string, value: unknown): void {
    sessionStorage.setItem(PREFIX + key, JSON.stringify(value, listed));
  }

  /** What the page before has left; only once. */
  take<T>(key: string): T | undefined {
    const text = globalThis.sessionStorage?.getItem(PREFIX + key);
    if (!text) return undefined;
    sessionStorage.removeItem(PREFIX + key);
    return JSON.parse(text, unlisted) as T;
  }
}

const listed = (_: string, value: unknown) => (value instanceof Map ? { map: [...value] } : value);

const unlisted = (_: string, value: { map?: [unknown, unknown][] } | null) =>
  Array.isArray(value?.map) ? new Map(value.map) : value;
