import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

export interface DeviceDetails {
  platform: string;
  model: string;
  identifier: string;
  osVersion: string;
  isVirtual: boolean;
}

@Injectable({ providedIn: 'root' })
export class DeviceInformation {
  platform(): 'ios' | 'android' | 'web' {
    return Capacitor.getPlatform() as 'ios' | 'android' | 'web';
  }

  isTablet(): boolean {
    if (typeof window === 'undefined') return false;
    // A phone held sideways stays a phone, and the smallest tablets are 744 points wide.
    if (this.platform() !== 'web') return Math.min(window.screen.width, window.screen.height) >= 600;
    return window.innerWidth >= 768 || /iPad/.test(navigator.userAgent);
  }

  /** The device's services answer as soon as the page runs; what is left to wait for is the page itself. */
  async ready(): Promise<void> {
    if (typeof document === 'undefined' || document.readyState !== 'loading') return;
    await new Promise((resolve) => document.addEventListener('DOMContentLoaded', resolve, { once: true }));
  }

  async details(): Promise<DeviceDetails> {
    if (typeof window === 'undefined') {
      return { platform: 'web', model: '', identifier: '', osVersion: '', isVirtual: true };
    }
    const { Device } = await import('@capacitor/device');
    const [info, { identifier }] = await Promise.all([Device.getInfo(), Device.getId()]);
    return {
      platform: info.platform,
      model: info.model,
      identifier,
      osVersion: info.osVersion,
      isVirtual: info.isVirtual,
    };
  }
}
