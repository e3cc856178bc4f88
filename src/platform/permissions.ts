import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

@Injectable({ providedIn: 'root' })
export class Permissions {
  /** Asks for the right to read shared files, which only Android wants; tells whether the app has it. */
  async requestStorage(): Promise<boolean> {
    if (Capacitor.getPlatform() !== 'android') return true;
    const { Filesystem } = await import('@capacitor/filesystem');
    const held = await Filesystem.checkPermissions();
    const answer = held.publicStorage === 'granted' ? held : await Filesystem.requestPermissions();
    return answer.publicStorage === 'granted';
  }
}
