/*
 * Offers a settings row that wipes the user's data after a confirmation. A tap runs
 * confirmResetUserData through singleAction, whose running signal disables the row meanwhile.
 * Whatever makes the wipe costly, being offline or having rows not sent yet, is gathered first and
 * shown with the question.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslationService } from '../../core/translation.service';
import { UnsentRowsService } from '../../jobs/unsent-rows.service';
import { NetworkState } from '../../platform/network-state';
import { ConfirmService } from '../../shared/ui/confirm.service';
import { singleAction } from '../../shared/ui/single-action';
import { ResetUserDataService } from './reset-user-data.service';
import { SettingRowComponent } from './setting-row.component';

@Component({
  selector: 'app-reset-data',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SettingRowComponent],
  template: `<app-setting-row
    title="settings.labels.resetUserData"
    [disabled]="reset.running()"
    (tapped)="reset.start()"
  />`,
})
export class ResetDataComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly network = inject(NetworkState);
  private readonly translation = inject(TranslationService);
  private readonly unsentRows = inject(UnsentRowsService);
  private readonly userData = inject(ResetUserDataService);

  protected readonly reset = singleAction(() => this.confirmResetUserData(), 'settings');

  private async confirmResetUserData(): Promise<void> {
    // They would be lost with the rest. Data that cannot be read are a reason to reset them.
    const count = await this.unsentRows.count().catch(() => 0);
    // An empty string stands for a warning that does not apply. Online with 3 unsent rows gives an
    // empty string and the text for 3, and the filter below keeps just that text. Online with 0
    // rows leaves nothing to join, so the dialog gets undefined.
    const warnings = [
      this.network.online ? '' : await this.translation.translate('navigation.offlineLogout.message'),
      count ? await this.translation.translate('synchronization.pending', { count }) : '',
    ];
    const options = { destructive: true, additionalMessage: warnings.filter(Boolean).join(' ') || undefined };
    const isSure = await this.confirm.askFor('settings.message.dialog.clearUserData', options);
    if (isSure) await this.userData.reset();
  }
}
