import { ChangeDetectionStrategy, Component, inject, Injector, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircleOutline } from 'ionicons/icons';
import { NetworkState } from '../platform/network-state';
import { AuthService } from '../session/auth.service';
import { StartUpService } from './start-up.service';

/** Without the user's data no screen can open: what is wrong, and the ways on. */
@Component({
  selector: 'app-opening-failure',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `<section role="alert">
    <ion-icon [icon]="icon" aria-hidden="true" />
    <p>{{ reason() | translate }}</p>
    @if (isResetAsked()) {
      <p class="warning">
        {{ 'settings.message.dialog.clearUserData.message' | translate }}
        @if (!network.online) {
          {{ 'navigation.offlineLogout.message' | translate }}
        }
      </p>
      <ion-button expand="block" color="danger" (click)="reset()">
        {{ 'settings.labels.resetUserData' | translate }}
      </ion-button>
      <ion-button expand="block" fill="clear" (click)="isResetAsked.set(false)">
        {{ 'buttons.cancel' | translate }}
      </ion-button>
    } @else if (reason() !== 'database.message.error.lost') {
      <ion-button expand="block" (click)="startUp.retry()">{{ 'buttons.retry' | translate }}</ion-button>
      @if (isWarned()) {
        <p class="warning">{{ 'navigation.offlineLogout.message' | translate }}</p>
      }
      <ion-button expand="block" fill="clear" (click)="logout()">
        {{ 'navigation.buttons.logout' | translate }}
      </ion-button>
      @if (reason() === 'database.message.error.damaged') {
        <ion-button expand="block" fill="clear" color="danger" (click)="isResetAsked.set(true)">
          {{ 'settings.labels.resetUserData' | translate }}
        </ion-button>
      }
    }
  </section>`,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      z-index: 30000;
      display: grid;
      place-items: center;
      padding: 20px;
      background: var(--ion-background-color);
    }
    section {
      box-sizing: border-box;
      width: 100%;
      max-width: 400px;
      padding: 28px 24px 16px;
      border-radius: var(--radius);
      background: var(--card);
      box-shadow: var(--shadow);
      text-align: center;
    }
    ion-icon {
      color: var(--bad);
      font-size: 44px;
    }
    p {
      margin: 12px 0 20px;
      font-size: 1.0625rem;
      line-height: 1.45;
    }
    .warning {
      margin-bottom: 8px;
      color: var(--bad);
    }
  `,
})
export class OpeningFailureComponent {
  private readonly authService = inject(AuthService);
  private readonly injector = inject(Injector);
  protected readonly network = inject(NetworkState);
  protected readonly startUp = inject(StartUpService);
  protected readonly icon = alertCircleOutline;
  /** A translation key. */
  readonly reason = input.required<string>();
  /** Offline, where he cannot log in again, the first tap only warns. A dialog would open behind this screen. */
  protected readonly isWarned = signal(false);
  /** A damaged file stays so, and the settings, which could delete it, do not open without it. */
  protected readonly isResetAsked = signal(false);

  protected logout(): void {
    if (this.network.online || this.isWarned()) void this.authService.logout();
    else this.isWarned.set(true);
  }

  protected async reset(): Promise<void> {
    this.isResetAsked.set(false);
    const { ResetUserDataService } = await import('../pages/settings/reset-user-data.service');
    await this.injector.get(ResetUserDataService).reset();
  }
}
