import type { Provider } from '@angular/core';
import { Subject } from 'rxjs';
import { checkPath, Files, isPassing } from '../src/platform/files';
import { KeyValueStore } from '../src/platform/key-value-store';
import { NetworkState } from '../src/platform/network-state';

type PublicPart<T> = Pick<T, keyof T>;

export class MemoryKeyValueStore implements PublicPart<KeyValueStore> {
  private readonly values = new Map<string, unknown>();
  readonly lost$ = new Subject<void>();

  async get<T>(key: string): Promise<T | null> {
    return structuredClone((this.values.get(key) as T | undefined) ?? null);
  }

  async set(key: string, value: unknown): Promise<void> {
    this.values.set(key, structuredClone(value));
  }

  async remove(key: string): Promise<void> {
    this.values.delete(key);
  }

  async keys(): Promise<string[]> {
    return [...this.values.keys()].sort();
  }
}

/** Set `online` to connect and disconnect; while it is false, requests fail as on a device without a network. */
export class FakeNetworkState implements PublicPart<NetworkState> {
  private readonly changes = new Subject<boolean>();
  readonly changes$ = this.changes.asObservable();
  private connected = true;

  get online(): boolean {
    return this.connected;
  }

  set online(online: boolean) {
    if (this.connected === online) return;
    this.connected = online;
    this.changes.next(online);
  }

  get switchedOff(): boolean {
    return !this.connected;
  }
}

export class MemoryFiles implements PublicPart<Files> {
  readonly contents = new Map<string, Blob>();

  async exists(path: string): Promise<boolean> {
    return this.contents.has(checkPath(path));
  }

  writeText(path: string, text: string): Promise<void> {
    return this.write(path, new Blob([text], { type: 'text/plain' }));
  }

  async readText(path: string): Promise<string> {
    return (await this.read(path)).text();
  }

  async write(path: string, data: Blob | Uint8Array): Promise<void> {
    this.contents.set(checkPath(path), new Blob([data as Blob | Uint8Array<ArrayBuffer>]));
  }

  async read(path: string): Promise<Blob> {
    const file = this.contents.get(checkPath(path));
    if (!file) throw new Error('File does not exist.');
    return file;
  }

  async readDataUrl(path: string): Promise<string> {
    const bytes = Buffer.from(await (await this.read(path)).arrayBuffer());
    return `data:application/octet-stream;base64,${bytes.toString('base64')}`;
  }

  async copyFrom(source: string, path: string): Promise<void> {
    await this.write(path, await (await fetch(source)).blob());
  }

  sourceUrl(source: string): string {
    return source;
  }

  async move(from: string, to: string): Promise<void> {
    const file = await this.read(from);
    this.contents.delete(from);
    this.contents.set(checkPath(to), file);
  }

  async remove(path: string): Promise<void> {
    this.contents.delete(checkPath(path));
  }

  async removePassing(): Promise<void> {
    for (const path of this.contents.keys()) if (isPassing(path)) this.contents.delete(path);
  }

  async url(path: string): Promise<string> {
    return URL.createObjectURL(await this.read(path));
  }

  async nativeUri(path: string): Promise<string> {
    return `file:///data/${checkPath(path)}`;
  }
}

/** What the app keeps on a device, in memory: one set for each injector, so that tests stay apart. */
export function platformProviders(): Provider[] {
  return [
    { provide: KeyValueStore, useClass: MemoryKeyValueStore, deps: [] },
    { provide: NetworkState, useClass: FakeNetworkState, deps: [] },
    { provide: Files, useClass: MemoryFiles, deps: [] },
  ];
}
