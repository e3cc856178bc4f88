import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfirmService } from '../../shared/ui/confirm.service';
import { SettingRowComponent } from '../../shared/ui/setting-row.component';
import { singleAction } from '../../shared/ui/single-action';
import { ResetUserDataService } from './reset-user-data.service';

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

  protected readonly reset = singleAction(() => this.confirmResetUserData(), 'settings');

  private async confirmResetUserData(): Promise<void> {
    const isSure = await this.confirm.askFor('settings.message.dialog.clearUserData', { destructive: true });
    if (isSure) await this.userData.reset();
  }
}
