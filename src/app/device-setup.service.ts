import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { Permissions } from '../platform/permissions';
import { StatusBar } from '../platform/status-bar';

const MAIN_COLOUR = '#0078b9';

/** What the device is asked for at the start. Nothing waits for it, and the app runs without it. */
@Injectable({ providedIn: 'root' })
export class DeviceSetupService {
  private readonly logger = inject(LoggerService);
  private readonly permissions = inject(Permissions);
  private readonly statusBar = inject(StatusBar);

  async run(): Promise<void> {
    // The keyboard takes its room from the page.
    window.addEventListener('resize', keepFieldInSight);
    const answers = await Promise.allSettled([this.statusBar.style(MAIN_COLOUR), this.permissions.requestStorage()]);
    for (const answer of answers) {
      if (answer.status === 'rejected') void this.logger.warn('The device setup failed.', { error: answer.reason });
    }
  }
}

function keepFieldInSight(): void {
  const field = document.activeElement;
  if (field?.matches('input, textarea, [contenteditable]')) field.scrollIntoView({ block: 'nearest' });
}
