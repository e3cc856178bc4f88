/*
 * Shows when the last synchronization took place, as a local time and relative to now, and lets
 * the user reset that date. After a confirmed reset a new sync job is queued. The text is computed
 * from the settings, and also renews itself when the language changes or a minute passes.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { interval } from 'rxjs';
import { DateTimeHelper } from '../../core/date-time-helper';
import { SettingsService } from '../../core/settings.service';
import { TranslationService } from '../../core/translation.service';
import { SynchronizationService } from '../../jobs/synchronization.service';
import { CardComponent } from '../../shared/ui/card.component';
import { ConfirmService } from '../../shared/ui/confirm.service';
import { singleAction } from '../../shared/ui/single-action';
import { JobQueueService } from '../../sync/queue/job-queue.service';
import { SettingRowComponent } from './setting-row.component';

const MINUTE = 60_000;

@Component({
  selector: 'app-latest-sync-date',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, SettingRowComponent, TranslatePipe],
  template: `<app-card title="synchronization.label">
    <app-setting-row
      title="settings.labels.resetLatestSyncDate"
      [detail]="
        ('synchronization.latestSyncDate' | translate) +
        ': ' +
        (latest().local | translate) +
        ' (' +
        (latest().relative | translate) +
        ')'
      "
      [disabled]="reset.running()"
      (tapped)="reset.start()"
    />
  </app-card>`,
})
export class LatestSyncDateComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly synchronization = inject(SynchronizationService);
  private readonly settings = toSignal(inject(SettingsService).settingsState$, { requireSync: true });
  /**
   * Without requireSync this may be undefined at first, which does no harm: it is read only to be
   * tracked.
   */
  private readonly langCode = toSignal(inject(TranslationService).selectedLangCode$);
  /**
   * Emits for the first time after a minute; toSignal() ends the subscription together with the
   * component.
   */
  private readonly minutes = toSignal(interval(MINUTE));

  protected readonly latest = computed(() => {
    // The relative time is written in the language in use and grows by itself.
    this.langCode();
    // The value is not used, but reading it makes it a dependency. Without that the computed
    // result would stay cached, and a relative time would stand still until the settings or the
    // language changed.
    this.minutes();
    const utcDateTimeString = this.settings().utcLatestSyncDate;
    // Without a date both parts are a translation key, which the template's translate pipe turns
    // into words.
    if (!utcDateTimeString) return { local: 'common.na', relative: 'common.na' };
    return {
      local: DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString }),
      relative: DateTimeHelper.relativeFromNow({ utcDateTimeString }),
    };
  });

  protected readonly reset = singleAction(() => this.onResetLatestSyncDate(), 'settings');

  private async onResetLatestSyncDate(): Promise<void> {
    // Anything but a yes leaves the dates as they are and queues no job.
    if (!(await this.confirm.askFor('settings.message.dialog.resetLatestSyncDate'))) return;
    // Awaited before the job is created, so that the new sync does not start from the old dates.
    await this.synchronization.resetLatestSyncDates();
    await this.jobQueue.createSyncJob();
  }
}
