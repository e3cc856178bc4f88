import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { AppStateService } from '../../core/app-state.service';
import { Launcher } from '../../platform/launcher';
import { liveRead } from '../../shared/lists/live-read';
import { CardComponent } from '../../shared/ui/card.component';
import { singleAction } from '../../shared/ui/single-action';
import { AppVersionService } from './app-version.service';

/** Offers another version of the app where there is one, and shows nothing else. */
@Component({
  selector: 'app-new-version',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonButton, TranslatePipe],
  template: `@if (version.value(); as version) {
    <app-card title="dashboard.widgets.newAppVersion.title">
      <p>{{ 'dashboard.widgets.newAppVersion.currentVersion' | translate }} {{ version.parsedInstalledVersion }}</p>
      <ion-button [disabled]="download.running()" (click)="download.start(version.installUrl)">
        {{ 'dashboard.widgets.newAppVersion.downloadButton' | translate }} {{ version.parsedLatestVersion }}
      </ion-button>
    </app-card>
  }`,
  styles: `
    app-card {
      text-align: center;
    }
    p {
      margin: 0 0 12px;
      color: var(--minor);
    }
  `,
})
export class NewVersionComponent {
  private readonly launcher = inject(Launcher);
  private readonly versions = inject(AppVersionService);
  private readonly appState = toSignal(inject(AppStateService).appState$, { requireSync: true });

  protected readonly version = liveRead({
    read: async () => {
      const { appInfo, deviceInfo } = this.appState();
      return appInfo && deviceInfo ? this.versions.checkForNewVersion({ appInfo, deviceInfo }) : null;
    },
  });
  protected readonly download = singleAction((url: string) => this.launcher.openBrowser(url), 'dashboard');
}
