import { afterEach, describe, expect, it, vi } from 'vitest';
import { version as buildVersion } from '../../package.json';
import { createInjector } from '../../testing/injector';
import { MemoryKeyValueStore } from '../../testing/platform';
import { AppInformation } from './app-information';
import { checkPath } from './files';
import { KeyValueStore } from './key-value-store';
import { NetworkState } from './network-state';
import { Position } from './position';

function memoryStorage(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> {
  const values = new Map<string, string>();
  return {
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
  };
}

afterEach(() => vi.unstubAllGlobals());

it('takes the version from the address, keeps it for the tab, and else has that of the login or the build’s own', async () => {
  const store = new MemoryKeyValueStore();
  const sessionStorage = memoryStorage();
  const at = async (search: string, built = '4.2.0') => {
    vi.stubGlobal('window', { location: { search }, sessionStorage });
    return createInjector([{ provide: KeyValueStore, useValue: store }])
      .get(AppInformation)
      .version(built);
  };
  expect(await at('')).toBe(buildVersion);
  expect(await at('?version=')).toBe(buildVersion);
  expect(await at('?version=sfa-1.0.0')).toBe('sfa-1.0.0');
  expect(await at('?page=2')).toBe('sfa-1.0.0');
  expect(await at('?version=')).toBe('sfa-1.0.0');
  expect(await at('?version=sfa')).toBe(`sfa-${buildVersion}`);
  sessionStorage.setItem('version', '');
  await store.set('app.version', 'sfa-1.0.0');
  expect(await at('')).toBe(buildVersion);
  await store.set('authentication.user', { username: 'rep.sfa' });
  expect(await at('')).toBe(`sfa-${buildVersion}`);
  expect(await at('', 'sfa-1.0.0')).toBe('sfa-1.0.0');
});

it('takes the position of a running watch, beside which a browser has no news of who stands still', async () => {
  const here = { coords: { latitude: 52, longitude: 4 }, timestamp: 1 };
  const watchPosition = (tell: (position: object) => void) => {
    tell(here);
    return 1;
  };
  const geolocation = { getCurrentPosition: () => undefined, watchPosition, clearWatch: () => undefined };
  vi.stubGlobal('navigator', { geolocation });
  vi.stubGlobal('document', new EventTarget());
  const position = createInjector().get(Position);
  const watch = position.watch({}).subscribe();
  await expect(position.current({})).resolves.toMatchObject({ coords: here.coords });
  watch.unsubscribe();
});

it('watches the position again for a user who comes back from allowing it', async () => {
  const watchPosition = vi.fn((tell: (position: object) => void, fail: (error: object) => void) => {
    if (watchPosition.mock.calls.length > 1) tell({ coords: { latitude: 52, longitude: 4 }, timestamp: 1 });
    else fail({ code: 1, message: 'Denied' });
    return 1;
  });
  vi.stubGlobal('navigator', { geolocation: { watchPosition, clearWatch: () => undefined } });
  vi.stubGlobal('document', new EventTarget());
  const found: object[] = [];
  const watch = createInjector()
    .get(Position)
    .watch({})
    .subscribe((position) => found.push(position));
  await vi.waitFor(() => expect(found).toMatchObject([{ code: 1 }]));
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(() => expect(found).toMatchObject([{ code: 1 }, { coords: { latitude: 52 } }]));
  watch.unsubscribe();
});

describe('network state', () => {
  it('follows the browser and the switch, and tells only of real changes', () => {
    const localStorage = memoryStorage();
    const window = Object.assign(new EventTarget(), { localStorage });
    vi.stubGlobal('window', window);
    vi.stubGlobal('navigator', { onLine: true });
    const network = createInjector().get(NetworkState);
    const changes: boolean[] = [];
    network.changes$.subscribe((online) => changes.push(online));
    const tell = (event: string) => window.dispatchEvent(new Event(event));

    localStorage.setItem('network', 'offline');
    tell('network');
    expect(network.online).toBe(false);
    tell('offline');
    tell('online'); // still switched off
    localStorage.removeItem('network');
    tell('network');
    tell('online');
    tell('offline');
    expect(changes).toEqual([false, true, false]);
    expect(createInjector().get(NetworkState).switchedOff).toBe(false);
  });
});

it.each(['../databases/user.sqlite', 'a/../../b', '..\\b', ''])('refuses the file name "%s"', (path) => {
  expect(() => checkPath(path)).toThrow();
  expect(checkPath('a..b/photo.jpg')).toBe('a..b/photo.jpg');
});
