/*
 * Runs the geolocation service on a fake device and a fake logger, and the grid conversions on
 * their own. Each test first tells the device what to answer, then looks at what the service
 * returns and logs. Failures are expected as results or as silence, not as rejections.
 */
import { firstValueFrom, from, of, toArray } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { Position, PositionFailure } from '../platform/position';
import { gcj02ToBd09, wgs84ToGcj02 } from './coordinates';
import { GeolocationService } from './geolocation.service';
import { LoggerService } from './logger.service';

const SHANGHAI = { coords: { latitude: 31.2304, longitude: 121.4737, accuracy: 5 }, timestamp: 1 };
const device = { current: vi.fn(), watch: vi.fn() };
const logger = { debug: vi.fn() };
let service: GeolocationService;

// Answers and recorded calls are wiped each time, so the counts and the last call of the logger
// belong to one test.
beforeEach(() => {
  vi.resetAllMocks();
  service = createInjector([
    { provide: Position, useValue: device },
    { provide: LoggerService, useValue: logger },
  ]).get(GeolocationService);
});

describe('current position', () => {
  it('adds the position on the Baidu grid only when asked', async () => {
    device.current.mockResolvedValue(SHANGHAI);
    expect(await service.getCurrentPosition({})).toMatchObject(SHANGHAI);
    expect(device.current).toHaveBeenCalledWith({ timeout: 15000, enableHighAccuracy: true, maximumAge: 10000 });
    const { cn_coords } = await service.getCurrentPosition({ isCn: true });
    // Both conversions together move this point by about 0.004 degrees north and 0.011 east.
    expect(cn_coords?.cn_lat).toBeCloseTo(31.2342, 3);
    expect(cn_coords?.cn_lon).toBeCloseTo(121.4848, 3);
    const [message, params] = logger.debug.mock.lastCall!;
    expect([message, params.is_cn, JSON.parse(params.position).cn_coords]).toEqual([
      'User current position',
      true,
      cn_coords,
    ]);
  });

  it('adds none to a position at zero', async () => {
    device.current.mockResolvedValue({ coords: { latitude: 0, longitude: 121 } });
    expect(await service.getCurrentPosition({ isCn: true })).not.toHaveProperty('cn_coords');
  });

  // Only code 1 has a message of its own; the others share one.
  it.each([
    [1, 'permissionDenied'],
    [2, 'positionFailed'],
    [3, 'positionFailed'],
  ] as const)('resolves failure %i with the message to show', async (code, key) => {
    device.current.mockRejectedValue(new PositionFailure(code, 'No'));
    const ui_message = `geolocation.message.error.${key}`;
    expect(await service.getCurrentPosition({ isCn: true })).toMatchObject({ code, message: 'No', ui_message });
  });
});

it('watches on after a failure, which it logs and does not pass on', async () => {
  // The device reports a failure as a value, not as an error of the stream, which would end the
  // watch.
  device.watch.mockReturnValue(from([new PositionFailure(3, 'Late'), SHANGHAI]));
  const positions = await firstValueFrom(service.watchPosition({ isCn: true }).pipe(toArray()));
  expect(positions).toEqual([{ ...SHANGHAI, cn_coords: expect.anything() }]);
  // Logging comes before the filter, so the failure is counted as well as the position.
  expect(logger.debug).toHaveBeenCalledTimes(2);
  device.watch.mockReturnValue(of(SHANGHAI));
  expect(await firstValueFrom(service.watchPosition())).toEqual(SHANGHAI);
});

it('converts between the grids to the last digit that other converters give', () => {
  const [lng, lat] = wgs84ToGcj02([116.404, 39.915]);
  expect([lng, lat]).toEqual([expect.closeTo(116.41024449916938, 10), expect.closeTo(39.91640428150164, 10)]);
  const baidu = gcj02ToBd09([116.404, 39.915]);
  expect(baidu).toEqual([expect.closeTo(116.41036949371029, 10), expect.closeTo(39.92133699351022, 10)]);
  // Longitude 4.9 lies outside the rectangle around China, so the position comes back unchanged.
  expect(wgs84ToGcj02([4.9, 52.37])).toEqual([4.9, 52.37]);
});

// One degree on a globe with a radius of 6371 km is 6371 × π / 180 = 111.195 km, and a thousandth
// of it rounds to 111 m. Half the way round is 6371 × π km.
describe('distances', () => {
  it.each([
    [[0, 0, 0, 1], 111195],
    [['0', '0', '0', '1'], 111195],
    [[52.001, 4, 52, 4], 111],
    [[0, 0, 0, 180], 20015087],
  ] as const)('%j are %i metres', ([lat1, lon1, lat2, lon2], metres) => {
    expect(service.calculateDistance(lat1, lon1, lat2, lon2)).toBe(metres);
  });

  it('compares positions on the same grid', () => {
    const user = service.getCnPosition(SHANGHAI);
    const { cn_lat, cn_lon } = user.cn_coords!;
    // The plain pair is far away on purpose: a distance of 0 proves that the Baidu pair is used
    // when both sides have it.
    const onBoth = { cn_lat: `${cn_lat}`, cn_lon: `${cn_lon}`, lat: '10', lon: '10' };
    expect(service.distanceTo(user, onBoth)).toBe(0);
    // Half a Baidu pair does not count, so the plain pair decides.
    expect(service.distanceTo(user, { cn_lat: '', cn_lon: '121', lat: '31.2304', lon: '121.4737' })).toBe(0);
    expect(service.distanceTo(SHANGHAI, { lat: '31.2304', lon: '121.4737', cn_lat, cn_lon })).toBe(0);
    // The place has only a Baidu pair and the user only a plain one, so there is nothing to
    // compare.
    expect(service.distanceTo(SHANGHAI, { cn_lat, cn_lon, lat: null, lon: '121' })).toBeNull();
    expect(service.distanceTo({ ui_message: 'no position' }, onBoth)).toBeNull();
  });
});
