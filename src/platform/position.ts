import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import {
  BehaviorSubject,
  filter,
  finalize,
  firstValueFrom,
  fromEvent,
  merge,
  Observable,
  repeat,
  startWith,
  Subject,
  switchMap,
  tap,
  throwError,
  timeout,
} from 'rxjs';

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
  'OS-PLUG-GLOC-0007': 1,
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

/** Milliseconds in which nobody gets from one store to the next. */
const SAME_PLACE = 60_000;
/** Milliseconds before a watch that a phone has ended begins anew. */
const NEXT_WATCH = 2000;

/**
 * Until an iPhone has found itself, it gives the place where it was last, however long ago. Its own clock has dated both:
 * what lies in the future comes from before that was set back.
 */
const isOld = ({ timestamp }: GeolocationPosition): boolean =>
  Capacitor.getPlatform() === 'ios' && Math.abs(Date.now() - timestamp) > SAME_PLACE;

@Injectable({ providedIn: 'root' })
export class Position {
  private readonly native = Capacitor.isNativePlatform();
  /**
   * What the running watch gave last. There is no news of a device that stands still, so it holds until the watch ends,
   * as each does when the user returns to the app: he may be elsewhere.
   */
  private readonly watched = new BehaviorSubject<GeolocationPosition | null>(null);
  private isRefused = false;
  /** Asked for its position, the device gave it: then it may be watched as well. */
  private readonly found = new Subject<void>();

  async current(options: PositionOptions): Promise<GeolocationPosition> {
    try {
      // Its answer is better than that of the watch, which is up to a quarter of a minute behind a moving car.
      if (Capacitor.getPlatform() === 'android') return await this.look(options);
      // Beside a watch, the others may look for somebody who stands still until the time is over.
      const news = firstValueFrom(this.watched.pipe(filter((position) => position !== null)));
      return await (this.watched.value ? news : Promise.race([this.look(options), news]));
    } catch (error) {
      if (this.watched.value) return this.watched.value;
      throw failure(error);
    }
  }

  /**
   * Failures come between the positions: the watch goes on, and a position may still follow. One that was refused ends,
   * so it starts anew when the user returns to the app, since he may have allowed it in the settings, and when he has
   * allowed it for something else. Android refuses the second of two questions while the user still reads the first.
   */
  watch(options: PositionOptions): Observable<GeolocationPosition | PositionFailure> {
    const returned = fromEvent(document, 'visibilitychange').pipe(filter(() => !document.hidden));
    return merge(returned, this.found.pipe(filter(() => this.isRefused))).pipe(
      startWith(null),
      tap(() => (this.isRefused = false)),
      switchMap(() =>
        this.watchOnce(options).pipe(
          tap((answer) => {
            const isFailure = answer instanceof PositionFailure;
            this.isRefused = isFailure && answer.code === 1;
            this.watched.next(isFailure ? null : answer);
          }),
          finalize(() => this.watched.next(null)),
          repeat({ delay: NEXT_WATCH }),
        ),
      ),
    );
  }

  private async look(options: PositionOptions): Promise<GeolocationPosition> {
    const { Geolocation } = await import('@capacitor/geolocation');
    const found = plain(await Geolocation.getCurrentPosition(options));
    this.found.next();
    if (!isOld(found)) return found;
    // However often it is asked, an iPhone repeats that. What it finds now only a watch hears.
    const late = () => throwError(() => new PositionFailure(3, 'Only an earlier position is known'));
    const answer = await firstValueFrom(this.watchOnce(options).pipe(timeout({ first: options.timeout, with: late })));
    if (answer instanceof PositionFailure) throw answer;
    return answer;
  }

  /** Ends where a phone gives up by itself, as it does when it has found nothing in time. */
  private watchOnce(options: PositionOptions): Observable<GeolocationPosition | PositionFailure> {
    return new Observable((observer) => {
      const tell = (answer: GeolocationPosition | PositionFailure) => {
        if (observer.closed) return;
        const isFailure = answer instanceof PositionFailure;
        if (!isFailure && isOld(answer)) return;
        observer.next(answer);
        if (this.native && isFailure && answer.code !== 1) observer.complete();
      };
      const started = import('@capacitor/geolocation').then(async ({ Geolocation }) => {
        const id = await Geolocation.watchPosition(options, (position, error) =>
          tell(position ? plain(position) : failure(error)),
        );
        return () => Geolocation.clearWatch({ id });
      });
      started.catch((error) => tell(failure(error)));
      return () => void started.then((stop) => stop()).catch(() => undefined);
    });
  }
}
