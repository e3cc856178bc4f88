import { Capacitor } from '@capacitor/core';
import { afterEach, expect, it, vi } from 'vitest';
import { InAppWindow } from './in-app-window';

const done: string[] = [];

vi.mock('@capgo/capacitor-inappbrowser', () => {
  const step =
    (name: string, result: object = {}) =>
    async (options?: { clearCookiesOnOpen?: boolean }) => (
      done.push(options?.clearCookiesOnOpen ? `${name} without cookies` : name),
      result
    );
  return {
    InAppBrowser: {
      addListener: async () => ({ remove: async () => undefined }),
      clearAllBrowsingData: step('forget data'),
      clearAllCookies: step('forget cookies'),
      close: step('close'),
      openWebView: step('open', { id: 'window' }),
    },
  };
});

afterEach(() => vi.restoreAllMocks());

it('opens without the login of an earlier window, and leaves none behind', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const window = new InAppWindow().open('https://login.example');
  const forget = ['forget data', 'forget cookies'];
  const opened = [...forget, 'open without cookies'];
  await vi.waitFor(() => expect(done).toEqual(opened));
  window.close();
  await vi.waitFor(() => expect(done).toEqual([...opened, 'forget cookies', 'close', ...forget]));
});
