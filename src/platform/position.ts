import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { BehaviorSubject, filter, firstValueFrom, fromEvent, Observable, startWith, switchMap } from 'rxjs';

/** A failed look for the position, with the codes of a browser: 1 refused, 2 not available, 3 not in time. */
export class PositionFailure extends Error {
  override readonly name = 'PositionFailure';

  constructor(
    readonly code: 1 | 2 | 3,
    message: string,
  ) {
    super(message);
  }
}

/** The codes that phones give in place of numbers; all others mean that there is no position. */
const CODES: Record<string, 1 | 3> = {
  'OS-PLUG-GLOC-0003': 1,
  'OS-PLUG-GLOC-0008': 1,
  'OS-PLUG-GLOC-0009': 1,
  'OS-PLUG-GLOC-0010': 3,
};

function failure(error: unknown): PositionFailure {
  const { code, message } = (error ?? {}) as { code?: number | string; message?: string };
  return new PositionFailure(code === 1 || code === 3 ? code : (CODES[`${code}`] ?? 2), message ?? String(error));
}

/** The record lacks only the browser's `toJSON`, which a plain record does not need. */
function plain(position: unknown): GeolocationPosition {
  return position as GeolocationPosition;
}

@Injectable({ providedIn: 'root' })
export class Position {
  private readonly native = Capacitor.isNativePlatform();
  /** What a watch gave last, as long as one runs. */
  private readonly watched = new BehaviorSubject<GeolocationPosition | null>(null);

  async current(options: PositionOptions): Promise<GeolocationPosition> {
    try {
      const { Geolocation } = await import('@capacitor/geolocation');
      const found = Geolocation.getCurrentPosition(options).then(plain);
      if (this.native) return await found;
      // Beside a watch, a browser has no news of a device that stands still: it would look until the time is over.
      return await Promise.race([found, firstValueFrom(this.watched.pipe(filter((position) => position !== null)))]);
    } catch (error) {
      throw failure(error);
    }
  }

  /**
   * Failures come between the positions: the watch goes on, and a position may still follow. One that was refused ends,
   * so it starts anew when the user returns to the app: he may have allowed it in the settings.
   */
  watch(options: PositionOptions): Observable<GeolocationPosition | PositionFailure> {
    return fromEvent(document, 'visibilitychange').pipe(
      filter(() => !document.hidden),
      startWith(null),
      switchMap(() => this.watchOnce(options)),
    );
  }

  private watchOnce(options: PositionOptions): Observable<GeolocationPosition | PositionFailure> {
    return new Observable((observer) => {
      const started = import('@capacitor/geolocation').then(async ({ Geolocation }) => {
        const id = await Geolocation.watchPosition(options, (position, error) => {
          this.watched.next(position && plain(position));
          observer.next(position ? plain(position) : failure(error));
        });
        return () => {
          this.watched.next(null);
          return Geolocation.clearWatch({ id });
        };
      });
      started.catch((error) => observer.next(failure(error)));
      return () => void started.then((stop) => stop()).catch(() => undefined);
    });
  }
}
