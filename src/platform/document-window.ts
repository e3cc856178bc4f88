import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Launcher } from './launcher';

/** How long a document may take. The window that waits for it is empty. */
const MILLISECONDS = 120_000;

/** Shows documents outside the app: what comes from a back end must never run as a page of the app. */
@Injectable({ providedIn: 'root' })
export class DocumentWindow {
  private readonly launcher = inject(Launcher);

  /** A phone hands it to its browser, which needs no login for it. */
  async showPdf(url: string): Promise<void> {
    if (Capacitor.isNativePlatform() || new URL(url).origin !== window.location.origin) {
      return this.launcher.openBrowser(url);
    }
    // A window that opens only after the answer would be blocked.
    const shown = window.open('', '_blank');
    try {
      const answer = await fetch(url, { signal: AbortSignal.timeout(MILLISECONDS) });
      if (!answer.ok) throw new Error('The document could not be fetched');
      // Whatever came: with this type it is shown as a PDF or not at all.
      const address = URL.createObjectURL(new Blob([await answer.blob()], { type: 'application/pdf' }));
      if (shown) shown.location.href = address;
      else URL.revokeObjectURL(address);
    } catch (error) {
      shown?.close();
      throw error;
    }
  }

  /** A page of another system, on a phone in a window over the app. */
  async showPage(url: string): Promise<void> {
    if (!Capacitor.isNativePlatform()) return this.launcher.openBrowser(url);
    const { InAppBrowser } = await import('@capgo/capacitor-inappbrowser');
    // Else its last lines lie behind Android's own buttons.
    await InAppBrowser.openWebView({ url, enabledSafeBottomMargin: true });
  }
}
