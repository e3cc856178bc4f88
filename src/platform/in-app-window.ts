import { inject, Injectable } from '@angular/core';
import { Capacitor, CapacitorCookies } from '@capacitor/core';
import { ReplaySubject, type Observable } from 'rxjs';
import { NextPage } from './next-page';

export interface InAppWindowHandle {
  /** Each page that the window has loaded; the cookies only while it shows the origin it was opened with. */
  readonly loaded$: Observable<{ url: string; cookies: string }>;
  readonly closed$: Observable<void>;
  close(): void;
}

const POLL_MILLISECONDS = 300;
const OPEN = 'window.open';

/** A window over the app with a page of another system, such as its login. */
@Injectable({ providedIn: 'root' })
export class InAppWindow {
  private readonly nextPage = inject(NextPage);

  constructor() {
    const id = this.nextPage.take<string>(OPEN);
    if (id) void closeLeft(id);
  }

  open(url: string): InAppWindowHandle {
    return Capacitor.isNativePlatform() ? new NativeWindow(url, this.nextPage) : new BrowserWindow(url);
  }
}

/** The window outlives a page that is loaded anew, and nobody would hear of what is done in it. */
async function closeLeft(id: string): Promise<void> {
  const { InAppBrowser } = await import('@capgo/capacitor-inappbrowser');
  await InAppBrowser.close({ id }).catch(() => undefined);
}

/** Late subscribers must not miss the end of a window that could not even open. */
abstract class WindowHandle implements InAppWindowHandle {
  protected readonly loaded = new ReplaySubject<{ url: string; cookies: string }>(1);
  protected readonly closed = new ReplaySubject<void>(1);
  readonly loaded$ = this.loaded.asObservable();
  readonly closed$ = this.closed.asObservable();

  abstract close(): void;

  protected end(): void {
    this.closed.next();
    this.closed.complete();
    this.loaded.complete();
  }
}

class NativeWindow extends WindowHandle {
  private readonly window: Promise<string>;
  private stopListening?: () => Promise<void>;

  constructor(
    private readonly address: string,
    private readonly nextPage: NextPage,
  ) {
    super();
    this.window = this.start();
    this.window.then(
      (id) => this.nextPage.leave(OPEN, id),
      () => this.finish(),
    );
  }

  close(): void {
    const closing = async () => {
      const { InAppBrowser } = await import('@capgo/capacitor-inappbrowser');
      const id = await this.window;
      // Before iOS 17 the cookies are out of reach once their window is gone.
      await InAppBrowser.clearAllCookies({ id }).catch(() => undefined);
      await InAppBrowser.close({ id });
      await forgetLogin();
    };
    closing().catch(() => this.finish());
  }

  private async start(): Promise<string> {
    const { InAppBrowser } = await import('@capgo/capacitor-inappbrowser');
    // The cookies of an earlier window would log its user in again.
    await forgetLogin();
    let shown = this.address;
    const read = async () => {
      const sameOrigin = new URL(shown).origin === new URL(this.address).origin;
      const found = sameOrigin ? await InAppBrowser.getCookies({ url: this.address, includeHttpOnly: false }) : {};
      const cookies = Object.entries(found).map(([name, value]) => `${name}=${value}`);
      this.loaded.next({ url: shown, cookies: cookies.join('; ') });
    };
    const listeners = await Promise.all([
      InAppBrowser.addListener('urlChangeEvent', ({ url }) => void (shown = url)),
      InAppBrowser.addListener('browserPageLoaded', () => void read().catch(() => undefined)),
      InAppBrowser.addListener('closeEvent', () => this.finish()),
    ]);
    this.stopListening = async () => void (await Promise.all(listeners.map((listener) => listener.remove())));
    // Before iOS 17 only the window itself can reach the cookies of the one before.
    const options = { clearCookiesOnOpen: true, enabledSafeBottomMargin: true };
    return (await InAppBrowser.openWebView({ url: this.address, ...options })).id;
  }

  private finish(): void {
    this.nextPage.take(OPEN);
    void this.stopListening?.();
    this.end();
  }
}

/**
 * Android and iOS before 17 keep the cookies of the windows with those of the app's own requests, which the wipe of the
 * browsing data leaves alone. There the next answer to a request would give them back to the windows.
 */
async function forgetLogin(): Promise<void> {
  const { InAppBrowser } = await import('@capgo/capacitor-inappbrowser');
  await InAppBrowser.clearAllBrowsingData().catch(() => undefined);
  await CapacitorCookies.clearAllCookies().catch(() => undefined);
}

class BrowserWindow extends WindowHandle {
  private readonly window: Window | null;
  private readonly timer: ReturnType<typeof setInterval>;
  private last = '';

  constructor(address: string) {
    super();
    const { origin } = new URL(address, window.location.href);
    if (origin === window.location.origin) forgetCookies();
    this.window = window.open(address, '_blank');
    this.timer = setInterval(() => this.poll(origin), POLL_MILLISECONDS);
    if (!this.window) this.finish();
  }

  close(): void {
    this.window?.close();
    this.finish();
  }

  private poll(origin: string): void {
    if (!this.window || this.window.closed) return this.finish();
    try {
      const { location, document } = this.window;
      if (location.origin !== origin || document.readyState === 'loading') return;
      const page = { url: location.href, cookies: document.cookie };
      const seen = JSON.stringify(page);
      if (seen === this.last) return;
      this.last = seen;
      this.loaded.next(page);
    } catch {
      // The window shows a page of another origin, whose address is hidden from this one.
    }
  }

  private finish(): void {
    clearInterval(this.timer);
    this.end();
  }
}

/** The cookies of an earlier window would log its user in again. */
function forgetCookies(): void {
  for (const cookie of document.cookie.split('; ')) document.cookie = `${cookie.split('=')[0]}=; path=/; max-age=0`;
}
