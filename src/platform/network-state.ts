import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Subject, type Observable } from 'rxjs';

/** Whether the device is connected. In a browser the connection can also be switched off by hand. */
@Injectable({ providedIn: 'root' })
export class NetworkState {
  private readonly changes = new Subject<boolean>();
  /** Tells of every connect (true) and disconnect (false). */
  readonly changes$: Observable<boolean> = this.changes.asObservable();

  private connected = typeof navigator === 'undefined' || navigator.onLine !== false;
  private last = this.online;

  constructor() {
    if (typeof window === 'undefined') return;
    if (Capacitor.isNativePlatform()) void this.followDevice();
    else {
      window.addEventListener('online', () => this.update(true));
      window.addEventListener('offline', () => this.update(false));
      window.addEventListener('network', () => this.update());
    }
  }

  get online(): boolean {
    return this.connected && !this.switchedOff;
  }

  /** For tests and demonstrations: the page keeps loading its own files while the back ends are out of reach. */
  get switchedOff(): boolean {
    if (typeof window === 'undefined' || Capacitor.isNativePlatform()) return false;
    return window.localStorage.getItem('network') === 'offline';
  }

  private async followDevice(): Promise<void> {
    const { Network } = await import('@capacitor/network');
    await Network.addListener('networkStatusChange', (status) => this.update(status.connected));
    this.update((await Network.getStatus()).connected);
  }

  /** A move from one network to another is neither a connect nor a disconnect. */
  private update(connected = this.connected): void {
    this.connected = connected;
    if (this.last === this.online) return;
    this.last = this.online;
    this.changes.next(this.last);
  }
}
