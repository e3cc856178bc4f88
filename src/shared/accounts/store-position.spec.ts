/*
 * Exercises `StorePosition` on a simulated device with a back end of its own, a scripted position
 * source and a confirmation that always agrees. The tests share the `store` signal and the
 * `current` mock, which are set anew before each test together with a fresh login. They cover
 * measuring, moving the store, a move without a position, and the state before the first result.
 */
import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { NEVER } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { GeolocationService } from '../../core/geolocation.service';
import { LoggerService } from '../../core/logger.service';
import { Account } from '../../database/entities/accounts/account';
import { Position } from '../../platform/position';
import { ConfirmService } from '../ui/confirm.service';
import { mapPoint } from './map-point';
import { storePosition, type LocatedStore, type StorePosition } from './store-position';

const SHANGHAI = { latitude: 31.2304, longitude: 121.4737 };
/**
 * Answers each single request for the position. The continuous watch never emits, so a position
 * arrives only through `read`.
 */
const current = vi.fn();

let device: Device;
let app: Injector;
const store = signal<LocatedStore | undefined>(undefined);

/**
 * Adds the joined `address_uuid`, which names the row that a move updates.
 */
const located = (address: object) => Object.assign(new Account(address), { address_uuid: 'address' });

beforeEach(async () => {
  // The reset also drops the rejection that one of the tests leaves behind.
  current.mockReset().mockResolvedValue({ coords: SHANGHAI });
  device = new Device(createBackend({ empty: true }), [
    { provide: Position, useValue: { current, watch: () => NEVER } },
    { provide: ConfirmService, useValue: { askFor: async () => true } },
  ]);
  app = await device.logIn('stores.quorvane');
  // The row starts without `cn_lat` and `cn_lon`, so a value found there later was written by the
  // move.
  await keepHere(app, 'addresses', [{ uuid: 'address', type_id: 230001, lat: '31.2304', lon: '121.4737' }]);
  store.set(located({ address_lat: '31.2304', address_lon: '121.4737' }));
});
afterEach(() => device.end());

/**
 * `StorePosition` injects its services while it is constructed, hence the injection context of the
 * logged-in app.
 */
const follow = (isFollowed = true): StorePosition =>
  runInInjectionContext(app, () => storePosition({ store, follows: () => isFollowed }));

it('measures on the grid that the store is stored on, and pins it on that of the map', async () => {
  const position = follow();
  expect(position.distance()).toBeNull();
  await position.read();
  expect(position.distance()).toBe(0);
  const { lat, lng } = mapPoint(store()!, app.get(GeolocationService))!;
  // The same spot again, now stored only in the `cn` columns. The distance has to stay 0, which it
  // would not if the two grids were mixed.
  store.set(located({ address_cn_lat: String(lat), address_cn_lon: String(lng) }));
  expect(position.distance()).toBe(0);
  expect(mapPoint(store()!, app.get(GeolocationService))).toEqual({ lat, lng });
  // Guards the test itself: were both grids equal to three decimals, the checks above would prove
  // nothing.
  expect(lat).not.toBeCloseTo(SHANGHAI.latitude, 3);
});

it('moves the store to where the user stands', async () => {
  await follow().moveStoreHere();
  const address = (await localTable(app, 'addresses').findOne({ uuid: 'address' })) as unknown as Record<
    string,
    string
  >;
  // Three decimals allow a difference below 0.0005 degrees. The stored value differs from the
  // 31.2304 of the device because it lies on the other grid.
  expect(Number(address['cn_lat'])).toBeCloseTo(31.2342, 3);
  // A move leaves the common coordinates untouched.
  expect(address['lat']).toBe('31.2304');
});

it('leaves the store alone when nobody knows where the user is by now', async () => {
  const position = follow();
  // Makes a last known position available, so that the test shows the move does not fall back on
  // it.
  await position.read();
  current.mockRejectedValue({ code: 3 });
  const logged = vi.spyOn(app.get(LoggerService), 'error');
  await position.moveStoreHere();
  expect(await localTable(app, 'addresses').findOne({ uuid: 'address' })).toMatchObject({ cn_lat: null });
  const details = { section: 'update-location', address_uuid: 'address' };
  expect(logged).toHaveBeenCalledWith('Could not get user location', expect.objectContaining(details));
});

it('says that the position is missing as soon as it is looked for, since that may take long', async () => {
  const position = follow();
  // Nothing has been found in either case; only the one that is being followed counts as lost.
  expect([position.isLost(), follow(false).isLost()]).toEqual([true, false]);
  await position.read();
  expect(position.isLost()).toBe(false);
});
