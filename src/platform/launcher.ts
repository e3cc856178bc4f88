import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** Hands over to the device's other apps. */
@Injectable({ providedIn: 'root' })
export class Launcher {
  dial(phone: string): Promise<void> {
    // Numbers are typed by people: dialers stop at blanks and brackets.
    return this.open(`tel:${phone.replace(/[^\d+*#,;]/g, '').replaceAll('#', '%23')}`);
  }

  /** Opens the mail program that the user has chosen for the device; nothing can be attached. */
  mail(to: string[], subject: string, body: string): Promise<void> {
    const fields = `subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
    return this.open(`mailto:${to.map(encodeURIComponent).join(',').replaceAll('%40', '@')}?${fields}`);
  }

  /** Addresses arrive with records of the back end: one that holds a script must not run with the app's rights. */
  async openBrowser(url: string): Promise<void> {
    if (!/^https?:\/\//i.test(url)) throw new Error(`Not a web address: "${url}"`);
    await this.open(url);
  }

  navigateTo(lat: number, lng: number): Promise<void> {
    const to = `${lat},${lng}`;
    const addresses: Record<string, string> = { ios: `maps://?daddr=${to}`, android: `geo:${to}?q=${to}` };
    return this.open(addresses[Capacitor.getPlatform()] ?? `https://www.openstreetmap.org/directions?to=${to}`);
  }

  private async open(url: string): Promise<void> {
    if (Capacitor.isNativePlatform()) {
      const { AppLauncher } = await import('@capacitor/app-launcher');
      const { completed } = await AppLauncher.openUrl({ url });
      if (!completed) throw new Error(`No app opens ${url}`);
    } else {
      // Dialers and mail programs take over by themselves and would leave an empty tab behind.
      window.open(url, /^(tel|mailto):/.test(url) ? '_self' : '_blank', 'noopener');
    }
  }
}
