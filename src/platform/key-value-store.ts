import { Injectable } from '@angular/core';
import { createStore, del, get, keys, set } from 'idb-keyval';
import { Subject } from 'rxjs';

/** Small values kept on the device under a text key: the token, the user, list settings and markers. */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  private readonly store = createStore('app', 'localstorage');
  private readonly lost = new Subject<void>();

  /** The system has taken the store away: until the page is loaded anew, nothing can be read or kept. */
  readonly lost$ = this.lost.asObservable();

  constructor() {
    document.addEventListener('visibilitychange', () => void this.look());
  }

  async get<T>(key: string): Promise<T | null> {
    return (await get<T>(key, this.store)) ?? null;
  }

  async set(key: string, value: unknown): Promise<void> {
    try {
      await set(key, value, this.store);
    } catch (error) {
      await this.look();
      throw error;
    }
  }

  remove(key: string): Promise<void> {
    return del(key, this.store);
  }

  keys(): Promise<string[]> {
    return keys<string>(this.store);
  }

  /** One that is only full can still be read. */
  private async look(): Promise<void> {
    if (!document.hidden) await this.keys().catch(() => this.lost.next());
  }
}
