import { Capacitor } from '@capacitor/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { InAppWindow } from './in-app-window';
import { NextPage } from './next-page';

const { done, step } = vi.hoisted(() => {
  const done: string[] = [];
  const step =
    (name: string, result: object = {}) =>
    async (options?: { clearCookiesOnOpen?: boolean }) => (
      done.push(options?.clearCookiesOnOpen ? `${name} without cookies` : name),
      result
    );
  return { done, step };
});

vi.mock('@capacitor/core', async (original) => ({
  ...(await original<typeof import('@capacitor/core')>()),
  CapacitorCookies: { clearAllCookies: step("forget the app's cookies") },
}));

vi.mock('@capgo/capacitor-inappbrowser', () => ({
  InAppBrowser: {
    addListener: async () => ({ remove: async () => undefined }),
    clearAllBrowsingData: step('forget data'),
    clearAllCookies: step("forget the window's cookies"),
    close: step('close'),
    openWebView: step('open', { id: 'window' }),
  },
}));

afterEach(() => vi.restoreAllMocks());

it('opens without the login of an earlier window, and leaves none behind, not even where the page is lost', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const left = new Map<string, unknown>();
  const take = (key: string) => {
    const value = left.get(key);
    left.delete(key);
    return value;
  };
  const nextPage = { leave: (key: string, value: unknown) => void left.set(key, value), take };
  const newPage = () => createInjector([{ provide: NextPage, useValue: nextPage }]).get(InAppWindow);
  const window = newPage().open('https://login.example');
  const forget = ['forget data', "forget the app's cookies"];
  const opened = [...forget, 'open without cookies'];
  await vi.waitFor(() => expect(done).toEqual(opened));
  await vi.waitFor(() => expect(left.size).toBe(1));
  newPage();
  newPage();
  await vi.waitFor(() => expect(done.splice(opened.length)).toEqual(['close']));
  window.close();
  await vi.waitFor(() => expect(done).toEqual([...opened, "forget the window's cookies", 'close', ...forget]));
});
