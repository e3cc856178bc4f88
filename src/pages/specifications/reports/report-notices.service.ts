import { inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ModalController } from '@ionic/angular/modal-controller';
import { filter } from 'rxjs';
import { NetworkState } from '../../../platform/network-state';
import type { RepgenError } from '../../../services/specifications/repgen-error';
import { ReportGenerationService } from '../../../services/specifications/report-generation.service';
import type { RepgenAnswer } from '../../../services/specifications/report-request';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { JobQueueStateService } from '../../../sync/queue/job-queue-state.service';
import { ReportNoticeDialog, type ReportNotice } from './report-notice.dialog';

/** The warning that the user can do something about: a placeholder of the template stayed empty. */
const SPLIT_TAG = 'tag_split';
const GENERATING = { title: 'reports.message.info.generating', message: 'reports.message.info.requested' };
/** The job needs a network, which may go and come while the user reads. */
const WAITING = { title: 'reports.message.info.waiting', message: 'reports.message.info.waitsForNetwork' };

/**
 * Tells the user how his reports get on, on whatever screen he is. It exists from the first report on that is made after
 * the app has started.
 */
@Injectable({ providedIn: 'root' })
export class ReportNotices {
  private readonly modals = inject(ModalController);
  private readonly network = inject(NetworkState);
  private readonly user = inject(CurrentUser);
  private readonly isOnline = toSignal(this.network.changes$, { initialValue: this.network.online });
  /** From the tap on: a report may have failed before the dialog is there. */
  private started?: Promise<HTMLIonModalElement>;

  constructor() {
    inject(ReportGenerationService).failures$.subscribe((failure) => void this.tellFailure(failure));
    inject(JobQueueStateService)
      .reportGenerated$.pipe(filter(Boolean))
      .subscribe((answer) => void this.tellWarnings(answer as RepgenAnswer));
  }

  /** Ends when the user has read it, or the report is there. */
  async tellStart(): Promise<void> {
    const dialog = this.show(() => (this.isOnline() ? GENERATING : WAITING));
    this.started = dialog;
    await (await dialog).onDidDismiss();
    if (this.started === dialog) this.started = undefined;
  }

  private async tellFailure({ summary, explanation, errors }: RepgenError): Promise<void> {
    await (await this.started)?.dismiss();
    const points = [{ heading: summary, text: explanation }, ...errors.map((text) => ({ text }))];
    const [title, message] = ['reports.message.error.title', 'reports.message.error.reportGenerating'];
    await this.show(() => ({ title, message, points }));
  }

  private async tellWarnings({ warnings = [] }: RepgenAnswer): Promise<void> {
    await (await this.started)?.dismiss();
    const points = warnings
      .filter(({ type }) => type === SPLIT_TAG)
      .map(({ summary, description }) => ({ heading: summary, text: description }));
    const isTold = this.user.may(Permission.SHOW_REPORT_WARNINGS_MODAL_TO_HANDLE_REPGEN_WARNINGS_QUORVANE_APP);
    if (!points.length || !isTold) return;
    const [title, message] = ['reports.message.warning.title', 'reports.message.warning.reportGenerating'];
    await this.show(() => ({ title, message, points }));
  }

  private async show(notice: () => ReportNotice): Promise<HTMLIonModalElement> {
    const modal = await this.modals.create({
      component: ReportNoticeDialog,
      componentProps: { notice },
      cssClass: 'dialog',
    });
    await modal.present();
    return modal;
  }
}
