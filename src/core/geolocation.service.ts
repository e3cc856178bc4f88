import { inject, Injectable } from '@angular/core';
import { filter, map, tap, type Observable } from 'rxjs';
import { Position } from '../platform/position';
import { gcj02ToBd09, wgs84ToGcj02 } from './coordinates';
import { DateTimeHelper } from './date-time-helper';
import { LoggerService } from './logger.service';
import { NoticesService } from './notices.service';

type Coordinate = number | string | null | undefined;

/** A position on the Baidu maps' grid (BD-09). */
export interface CnCoordinates {
  cn_lat: number;
  cn_lon: number;
}

/** What a look for the position gives: `coords`, or after a failure `ui_message` with the key of what to tell. */
export interface PositionResult {
  coords?: Pick<GeolocationCoordinates, 'latitude' | 'longitude'> & Partial<GeolocationCoordinates>;
  timestamp?: number;
  /** The stored UTC text of when the device was asked: it may sleep for hours before it has found itself. */
  asked_at?: string;
  cn_coords?: CnCoordinates;
  code?: number;
  message?: string;
  ui_message?: string;
}

export type LocatedPosition = PositionResult & Required<Pick<PositionResult, 'coords'>>;

export interface PositionRequest {
  /** Adds the position on the Baidu maps' grid. */
  isCn?: boolean;
  geolocationOptions?: PositionOptions;
  /** Ends the search at once: nobody wants the position any more. The answer is empty then. */
  until?: AbortSignal;
}

/** An address, or whatever else holds a position on one grid or both. */
export interface Place {
  lat?: Coordinate;
  lon?: Coordinate;
  cn_lat?: Coordinate;
  cn_lon?: Coordinate;
}

/** A position of the last seconds comes at once; a new one may take as long as the device does not move. */
const DEFAULT_OPTIONS: PositionOptions = { timeout: 15_000, enableHighAccuracy: true, maximumAge: 10_000 };
const EARTH_RADIUS = 6371;
/** What screens tell of a missing position. */
const MISSING = ['common.error.geolocation', 'common.error.geolocationSFA'];

@Injectable({ providedIn: 'root' })
export class GeolocationService {
  readonly PERMISSION_DENIED_ERROR = 1;
  readonly POSITION_UNAVAILABLE_ERROR = 2;
  readonly TIMEOUT_ERROR = 3;

  private readonly position = inject(Position);
  private readonly logger = inject(LoggerService);
  private readonly notices = inject(NoticesService);

  /** Never rejects: an answer without `coords` is a failure. */
  async getCurrentPosition(request: PositionRequest = {}): Promise<PositionResult> {
    const { isCn = false, geolocationOptions = DEFAULT_OPTIONS, until } = request;
    const asked_at = DateTimeHelper.utcSqlDateTimeString();
    let position: PositionResult | undefined;
    try {
      position = await Promise.race([this.position.current(geolocationOptions), ended(until)]);
      if (!position) return {};
    } catch (error) {
      return { ...this.handlePositionError(error), asked_at };
    }
    this.notices.endErrors(MISSING);
    if (isCn) position = this.getCnPosition(position);
    this.log('getCurrentPosition', position, isCn, geolocationOptions);
    return { ...position, asked_at };
  }

  /** Gives no failures: without a position the stream is silent until one comes. */
  watchPosition(request: PositionRequest = {}): Observable<LocatedPosition> {
    const { isCn = false, geolocationOptions = DEFAULT_OPTIONS } = request;
    return this.position.watch(geolocationOptions).pipe(
      map((value): PositionResult => ('coords' in value ? value : { code: value.code, message: value.message })),
      map((position) => (isCn ? this.getCnPosition(position) : position)),
      tap((position) => this.log('watchPosition', position, isCn, geolocationOptions)),
      filter((position): position is LocatedPosition => !!position.coords),
    );
  }

  getCnPosition<Given extends PositionResult>(position: Given): Given & Pick<PositionResult, 'cn_coords'> {
    const { longitude, latitude } = position.coords ?? {};
    if (!longitude || !latitude) return { ...position };
    const [cn_lon, cn_lat] = gcj02ToBd09(wgs84ToGcj02([longitude, latitude]));
    return { ...position, cn_coords: { cn_lat, cn_lon } };
  }

  handlePositionError(error?: unknown): PositionResult {
    const { code, message } = (error ?? {}) as { code?: number; message?: string };
    const reason = code === this.PERMISSION_DENIED_ERROR ? 'permissionDenied' : 'positionFailed';
    return { ...(error ? { code, message } : {}), ui_message: `geolocation.message.error.${reason}` };
  }

  /**
   * Metres between the user and a place, both on the same grid: the two grids lie up to a kilometre apart in China.
   * Null when they have no grid in common.
   */
  distanceTo({ coords, cn_coords }: PositionResult, place: Place): number | null {
    if (cn_coords && isGiven(place.cn_lat) && isGiven(place.cn_lon)) {
      return this.calculateDistance(cn_coords.cn_lat, cn_coords.cn_lon, place.cn_lat, place.cn_lon);
    }
    if (coords && isGiven(place.lat) && isGiven(place.lon)) {
      return this.calculateDistance(coords.latitude, coords.longitude, place.lat, place.lon);
    }
    return null;
  }

  /** The way over the earth's surface in whole metres. */
  calculateDistance(
    latitude1: number | string,
    longitude1: number | string,
    latitude2: number | string,
    longitude2: number | string,
  ): number {
    const from = this.toRadius(Number(latitude1));
    const to = this.toRadius(Number(latitude2));
    const halfNorth = Math.sin((to - from) / 2);
    const halfEast = Math.sin(this.toRadius(Number(longitude2) - Number(longitude1)) / 2);
    const a = halfNorth ** 2 + Math.cos(from) * Math.cos(to) * halfEast ** 2;
    return Math.round(EARTH_RADIUS * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a)) * 1000);
  }

  toRadius(degrees: number): number {
    return (degrees * Math.PI) / 180;
  }

  private log(name: string, position: PositionResult, isCn: boolean, options: PositionOptions): void {
    void this.logger.debug('User current position', {
      section: 'geolocation-service',
      function_name: name,
      geolocation_options: JSON.stringify(options),
      position: JSON.stringify(position),
      is_cn: isCn,
    });
  }
}

function ended(until: AbortSignal | undefined): Promise<undefined> {
  return new Promise((resolve) => {
    if (until?.aborted) resolve(undefined);
    until?.addEventListener('abort', () => resolve(undefined), { once: true });
  });
}

function isGiven(value: Coordinate): value is number | string {
  return value !== null && value !== undefined && value !== '' && Number.isFinite(Number(value));
}
