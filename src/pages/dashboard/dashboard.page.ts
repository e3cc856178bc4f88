import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewDidEnter, ViewWillEnter } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { debounceTime, filter } from 'rxjs';
import { LoggerService } from '../../core/logger.service';
import { ViewUpdateService } from '../../database/view-update.service';
import { SplashScreen } from '../../platform/splash-screen';
import { AccountService } from '../../services/accounts/account.service';
import { CurrentUser } from '../../session/current-user';
import { LANGUAGE_TAG } from '../../shared/pipes/language-tag';
import { CardComponent } from '../../shared/ui/card.component';
import { FieldComponent } from '../../shared/ui/field.component';
import { FieldsComponent } from '../../shared/ui/fields.component';
import { PageComponent } from '../../shared/ui/page.component';

/** A synchronisation writes many times a second. */
const PAUSE = 500;

@Component({
  selector: 'app-dashboard',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent, FieldsComponent, PageComponent, TranslatePipe],
  template: `<app-page [titleText]="'dashboard.greeting' | translate: { name: currentUser.user()?.firstname }">
    <app-card>
      <app-fields>
        @if (currentUser.app(); as info) {
          <app-field label="dashboard.edition" [value]="info.name" />
          <app-field label="dashboard.version" [value]="info.version" />
        }
        <app-field label="dashboard.accounts" [value]="accountsText()" />
      </app-fields>
    </app-card>
  </app-page>`,
})
export class DashboardPage implements ViewWillEnter, ViewDidEnter {
  private readonly accountService = inject(AccountService);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly logger = inject(LoggerService);
  private readonly splashScreen = inject(SplashScreen);
  private readonly accounts = signal<number | null>(null);

  protected readonly currentUser = inject(CurrentUser);
  protected readonly accountsText = computed(() => this.accounts()?.toLocaleString(this.language()));

  constructor() {
    inject(ViewUpdateService)
      .uuidsMap$.pipe(
        filter((uuids) => Object.values(uuids).includes('accounts')),
        debounceTime(PAUSE),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.countAccounts());
  }

  ionViewWillEnter(): void {
    void this.countAccounts();
  }

  /** The start of the app ends here: the splash screen has covered it until now. */
  ionViewDidEnter(): void {
    void this.splashScreen.hide();
  }

  private async countAccounts(): Promise<void> {
    try {
      const rules = [{ property: 'deleted_at', operator: '=', value: null }];
      this.accounts.set(await this.accountService.countWhereP({ condition: 'AND', rules }));
    } catch (error) {
      void this.logger.warn('The accounts could not be counted.', { section: 'dashboard', error });
    }
  }
}
