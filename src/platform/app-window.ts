import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class AppWindow {
  /** Shows what was open before the app, which goes on. Only Android can. */
  async minimize(): Promise<void> {
    const { App } = await import('@capacitor/app');
    await App.minimizeApp();
  }
}
