import { Capacitor } from '@capacitor/core';
import type { Subscription } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { Position } from './position';

type Tell = (position: object | null, error?: object) => void;

const phone = vi.hoisted(() => ({ getCurrentPosition: vi.fn(), watchPosition: vi.fn(), clearWatch: vi.fn() }));
vi.mock('@capacitor/geolocation', () => ({ Geolocation: phone }));

const OPTIONS = { timeout: 15_000 };
const NOT_IN_TIME = { code: 'OS-PLUG-GLOC-0010' };
const at = (latitude: number, minutesAgo = 0) => ({
  coords: { latitude },
  timestamp: Date.now() - minutesAgo * 60_000,
});

let position: Position;
/** Those of ended watches as well: news may be on its way when a watch ends. */
let watching: Tell[];
let watch: Subscription | undefined;
let seen: object[];

function start(system: 'android' | 'ios'): void {
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(system);
  position = createInjector().get(Position);
}
async function follow(): Promise<void> {
  watch = position.watch(OPTIONS).subscribe((answer) => seen.push(answer));
  await vi.advanceTimersByTimeAsync(0);
}
const tell: Tell = (...news) => watching.forEach((hear) => hear(...news));
const look = () => position.current(OPTIONS).then(({ coords }) => coords.latitude);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', new EventTarget());
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  phone.getCurrentPosition.mockReset();
  phone.watchPosition.mockReset().mockImplementation(async (_, callback: Tell) => void watching.push(callback));
  [seen, watching] = [[], []];
});
afterEach(() => {
  watch?.unsubscribe();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it.each(['alone', 'beside a watch'])('does not take where an iPhone was before for where it is, %s', async (how) => {
  start('ios');
  if (how === 'beside a watch') await follow();
  const before = at(52, 30);
  phone.getCurrentPosition.mockResolvedValue(before);
  if (watch) tell(before);
  const tooLate = expect(look()).rejects.toMatchObject({ code: 3 });
  await vi.advanceTimersByTimeAsync(16_000);
  await tooLate;

  const looked = look();
  await vi.advanceTimersByTimeAsync(3000);
  tell(at(53));
  await vi.advanceTimersByTimeAsync(1000);
  expect(await looked).toBe(53);
  expect(seen).toMatchObject(how === 'alone' ? [] : [{ coords: { latitude: 53 } }]);
});

it.each(['android', 'ios'] as const)('knows where it stands still, but not after a way asleep (%s)', async (system) => {
  start(system);
  await follow();
  const shop = at(52);
  tell(shop);
  // Inside there is no reception, and an iPhone repeats what it has.
  const ask = async () => {
    if (system === 'android') throw NOT_IN_TIME;
    return shop;
  };
  phone.getCurrentPosition.mockImplementation(ask);
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(await look()).toBe(52);

  document.dispatchEvent(new Event('visibilitychange'));
  tell(shop);
  await vi.advanceTimersByTimeAsync(0);
  const elsewhere = expect(look()).rejects.toMatchObject({ code: 3 });
  await vi.advanceTimersByTimeAsync(16_000);
  await elsewhere;
});

it.each([
  ['found nothing in time', NOT_IN_TIME, 2],
  ['was refused', { code: 'OS-PLUG-GLOC-0003' }, 1],
])('watches anew by itself after a watch that %s: %o', async (_, error, watches) => {
  start('android');
  await follow();
  tell(null, error);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(phone.watchPosition).toHaveBeenCalledTimes(watches);
  tell(at(52));
  expect(seen).toHaveLength(2);
});

it('goes on watching once a position was found, though the watch was refused', async () => {
  start('android');
  await follow();
  tell(null, { code: 'OS-PLUG-GLOC-0003' });
  phone.getCurrentPosition.mockResolvedValue(at(52));
  await look();
  await vi.advanceTimersByTimeAsync(0);
  expect(phone.watchPosition).toHaveBeenCalledTimes(2);
  await look();
  expect(phone.watchPosition).toHaveBeenCalledTimes(2);
});
