import { signal } from '@angular/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { memoryFilesProvider, MemoryUserFiles } from '../../testing/memory-user-files';
import { platformProviders, type MemoryKeyValueStore } from '../../testing/platform';
import { clock } from '../core/clock';
import { KeyValueStore } from '../platform/key-value-store';
import { NextPage } from '../platform/next-page';
import { PageReload } from '../session/page-reload';
import { LostFilesService } from './lost-files.service';
import { StartUpService } from './start-up.service';

afterEach(() => void vi.restoreAllMocks());

it('loads the page anew once a minute, and otherwise says that the app has to be closed', () => {
  const left = new Map<string, unknown>();
  const nextPage = {
    leave: (key: string, value: unknown) => void left.set(key, value),
    take: (key: string) => [left.get(key), left.delete(key)][0],
  };
  const now = vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 0, 15, 12));
  const openPage = () => {
    const files = new MemoryUserFiles();
    const reload = vi.fn();
    const failure = signal<string | null>(null);
    const injector = createInjector([
      ...platformProviders(),
      memoryFilesProvider(files),
      { provide: NextPage, useValue: nextPage },
      { provide: PageReload, useValue: { reload } },
      { provide: StartUpService, useValue: { failure } },
    ]);
    injector.get(LostFilesService);
    const store = injector.get(KeyValueStore) as unknown as MemoryKeyValueStore;
    return () => {
      // Several statements fail together.
      for (const { lost$ } of [files, store, files]) lost$.next();
      return [reload.mock.calls.length, failure()];
    };
  };
  const told = 'database.message.error.lost';
  expect(openPage()()).toEqual([1, null]);
  const losesAgain = openPage();
  now.mockReturnValue(clock.now() + 59_000);
  expect(losesAgain()).toEqual([0, told]);
  // The user has looked at another app in place of closing this one.
  now.mockReturnValue(clock.now() + 2000);
  expect(losesAgain()).toEqual([1, told]);
});
