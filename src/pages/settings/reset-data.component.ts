import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { UtilityService } from '../../core/utility.service';
import { ConfirmService } from '../../shared/ui/confirm.service';
import { SettingRowComponent } from '../../shared/ui/setting-row.component';
import { ResetUserDataService } from './reset-user-data.service';
import { singleAction } from '../../shared/ui/single-action';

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
  private readonly userData = inject(ResetUserDataService);
  private readonly utility = inject(UtilityService);

  protected readonly reset = singleAction(() => this.confirmResetUserData(), 'settings');

  private async confirmResetUserData(): Promise<void> {
    const texts = await this.utility.getDialogTranslations('settings.message.dialog.clearUserData');
    if (await this.confirm.ask({ ...texts, destructive: true })) await this.userData.reset();
  }
}
