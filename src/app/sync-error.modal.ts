/*
 * Shows in a modal why a job failed and what happens next. Both texts are computed from the one
 * required input, the executed job, and follow it when it changes. Once the login is over, the
 * error itself is left out and only the advice remains.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOwnModal } from '../shared/pickers/own-modal';
import { CardComponent } from '../shared/ui/card.component';
import { ModalFrameComponent } from '../shared/ui/modal-frame.component';
import type { ExecutedJob } from '../sync/queue/job-queue-state.service';
import { isLoginOver } from '../sync/remote-api.service';
import { parseErrorMessage } from './parse-error-message';

/** Why the latest job failed, and whether it is tried again. */
@Component({
  selector: 'app-sync-modal-error',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, ModalFrameComponent, TranslatePipe],
  template: `<app-modal title="synchronization.label" (closed)="dismiss()">
    <app-card>
      @if (!loginOver()) {
        <p>
          <strong>{{ 'synchronization.latestSyncError' | translate }}:</strong> {{ error() }}.
        </p>
      }
      <p>
        <strong>{{ advice() | translate }}</strong>
      </p>
    </app-card>
  </app-modal>`,
  styles: `
    p {
      margin: 0 0 10px;
      line-height: 1.45;
      overflow-wrap: anywhere;
    }
    p:last-child {
      margin: 0;
    }
  `,
})
export class SyncErrorModal {
  protected readonly dismiss = closeOwnModal();
  readonly latestExecutedJob = input.required<ExecutedJob>();
  /** The line ends with a full stop of its own. */
  protected readonly error = computed(() => parseErrorMessage(this.latestExecutedJob().error).replace(/\.$/, ''));
  protected readonly loginOver = computed(() => isLoginOver(this.latestExecutedJob().error));
  /**
   * An ended login wins over the count of attempts. Otherwise 1 attempt of 3 gives "willTryLater",
   * while 3 of 3 gives "syncError", because no attempt is left. The result is a translation key,
   * which the template translates.
   */
  protected readonly advice = computed(() => {
    const { attempts, max_retries } = this.latestExecutedJob();
    const reason = this.loginOver() ? 'loginOver' : attempts < max_retries ? 'willTryLater' : 'syncError';
    return `synchronization.message.error.${reason}`;
  });
}
