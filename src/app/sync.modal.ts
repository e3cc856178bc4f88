/*
 * Shows that a synchronisation is running, with its progress and, if known, the date of the last
 * one. Two service streams become signals: the settings give the date and the time zone, the
 * synchronisation service gives message, progress and page text. The template reads these signals,
 * so each new value renders again under OnPush.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { SettingsService } from '../core/settings.service';
import { UtilityService } from '../core/utility.service';
import { closeOwnModal } from '../shared/pickers/own-modal';
import { CardComponent } from '../shared/ui/card.component';
import { ModalFrameComponent } from '../shared/ui/modal-frame.component';
import { ProgressLineComponent } from '../shared/ui/progress-line.component';
import { SynchronizationModalService } from '../sync/synchronization-modal.service';

/** How far the running synchronisation is. */
@Component({
  selector: 'app-sync-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, ModalFrameComponent, ProgressLineComponent, TranslatePipe],
  template: `<app-modal title="synchronization.label" (closed)="dismiss()">
    <app-card>
      <p>{{ 'synchronization.message.info.syncInProgress' | translate }}</p>
      <p>{{ 'synchronization.message.info.saveData' | translate }}</p>
      @if (latestSyncDate(); as date) {
        <p>
          <strong>{{ 'synchronization.latestSyncDate' | translate }}:</strong> {{ date }}.
        </p>
      }
    </app-card>
    <app-card>
      <p>{{ progress().totalProgressMessage | translate }}</p>
      <app-progress-line [progress]="progress().progress" />
      <p class="pages">{{ progress().paginationText }}</p>
    </app-card>
  </app-modal>`,
  styles: `
    p {
      margin: 0 0 10px;
      line-height: 1.45;
    }
    p:last-child {
      margin: 0;
    }
    p.pages {
      /* Kept free, so that nothing jumps when the counting begins. */
      min-height: 1.45em;
      margin-top: 10px;
      color: var(--muted);
      text-align: center;
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class SyncModal {
  protected readonly dismiss = closeOwnModal();
  private readonly utility = inject(UtilityService);
  /**
   * With requireSync the stream has to emit while it is being subscribed to, or creating the modal
   * throws. In return the signal needs no check for a missing first value.
   */
  private readonly settings = toSignal(inject(SettingsService).settingsState$, { requireSync: true });
  protected readonly progress = toSignal(inject(SynchronizationModalService).data$, { requireSync: true });
  /**
   * Runs again when the settings change, so a new time zone also changes the date shown. Without a
   * latest date the empty value itself is returned, and the template leaves the paragraph out.
   */
  protected readonly latestSyncDate = computed(() => {
    const { utcLatestSyncDate, userTimezone } = this.settings();
    return (
      utcLatestSyncDate && this.utility.convertFromUTCToTimezone({ utcDate: utcLatestSyncDate, timeZone: userTimezone })
    );
  });
}
