import { DOCUMENT, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { NoticesService } from '../core/notices.service';
import { AppWindow } from '../platform/app-window';
import { wayBack } from '../shared/pages/way-back';
import { OPEN_WINDOWS } from '../shared/ui/window-answer';
import { toolbarRouteState } from './toolbar-status';

/** Milliseconds between the taps. */
const DOUBLE_TAP = 400;
/** By the kit's order its windows come at 100, the menu at 99 and its own way back, which knows only some screens, at 0. */
const [BEFORE_WINDOWS, AFTER_MENU] = [101, 1];
/** The kit leaves alone a window that may not be closed, and a menu that still opens. */
const IN_FRONT = `${OPEN_WINDOWS}, ion-menu.show-menu`;

/** Leaves a screen: by the toolbar's button, or by the one with which Android leads back in every app. */
@Injectable({ providedIn: 'root' })
export class BackService {
  private readonly appWindow = inject(AppWindow);
  private readonly document = inject(DOCUMENT);
  private readonly goBack = wayBack();
  private readonly notices = inject(NoticesService);
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);
  private latest = -Infinity;

  followDevice(): void {
    this.platform.backButton.subscribe(({ register }) => {
      // What holds back taps holds back this button as well.
      if (this.notices.loading().length) register(BEFORE_WINDOWS, () => undefined);
      else register(AFTER_MENU, () => this.leaveOrMinimize());
    });
  }

  /** The second half of a double tap would leave the next screen, too. */
  leave(time: number): void {
    if (!this.isDoubleTap(time)) this.goBack();
  }

  private leaveOrMinimize(): void {
    if (this.document.querySelector(IN_FRONT)) return;
    const now = performance.now();
    if (!toolbarRouteState(this.router.url).hideBackButton) this.leave(now);
    else if (!this.isDoubleTap(now)) void this.appWindow.minimize();
  }

  private isDoubleTap(time: number): boolean {
    const isDoubleTap = time - this.latest < DOUBLE_TAP;
    this.latest = time;
    return isDoubleTap;
  }
}
