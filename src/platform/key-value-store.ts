import { Injectable } from '@angular/core';
import { createStore, del, get, keys, set } from 'idb-keyval';

/** Small values kept on the device under a text key: the token, the user, list settings and markers. */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  private readonly store = createStore('app', 'localstorage');

  async get<T>(key: string): Promise<T | null> {
    return (await get<T>(key, this.store)) ?? null;
  }

  set(key: string, value: unknown): Promise<void> {
    return set(key, value, this.store);
  }

  remove(key: string): Promise<void> {
    return del(key, this.store);
  }

  keys(): Promise<string[]> {
    return keys<string>(this.store);
  }
}
