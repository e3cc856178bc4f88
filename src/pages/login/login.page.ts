import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { AuthService, type Credentials } from '../../session/auth.service';
import { CurrentUser } from '../../session/current-user';
import { LoginFormComponent } from './login-form.component';

@Component({
  selector: 'app-login',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonContent, LoginFormComponent, TranslatePipe],
  template: `<ion-content>
    <main>
      <img src="assets/img/logo.svg" alt="" width="184" height="40" />
      <h1>{{ 'authentication.centralPlatformAuthentication' | translate }}</h1>
      <app-login-form [busy]="busy()" (login)="login($event)" (loginAzure)="authService.azureLogin()" />
      @if (appInfo(); as info) {
        <footer>
          <strong>{{ info.name }}</strong>
          <span>{{ info.version }}{{ info.env === 'prod' ? '' : ' (' + info.env + ')' }}</span>
        </footer>
      }
    </main>
  </ion-content>`,
  styles: `
    main {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      box-sizing: border-box;
      min-height: 100%;
      max-width: 420px;
      margin: 0 auto;
      padding: 32px 20px;
    }
    h1 {
      margin: 16px 0 24px;
      font-size: 1.375rem;
      font-weight: 700;
      letter-spacing: -0.01em;
      text-align: center;
    }
    app-login-form {
      width: 100%;
    }
    footer {
      display: grid;
      gap: 2px;
      margin-top: 28px;
      color: var(--muted);
      font-size: 0.8125rem;
      text-align: center;
    }
    footer strong {
      color: var(--ion-text-color);
      font-size: 0.9375rem;
    }
  `,
})
export class LoginPage {
  protected readonly authService = inject(AuthService);
  protected readonly appInfo = inject(CurrentUser).app;
  protected readonly busy = signal(false);

  protected async login(credentials: Credentials): Promise<void> {
    this.busy.set(true);
    await this.authService.login(credentials);
    this.busy.set(false);
  }
}
