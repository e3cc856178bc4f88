import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { filter } from 'rxjs';
import type { RepgenError } from '../../../services/specifications/repgen-error';
import { ReportGenerationService } from '../../../services/specifications/report-generation.service';
import type { RepgenAnswer } from '../../../services/specifications/report-request';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { JobQueueStateService } from '../../../sync/queue/job-queue-state.service';
import { ReportNoticeDialog, type NoticePoint } from './report-notice.dialog';

/** The warning that the user can do something about: a placeholder of the template stayed empty. */
const SPLIT_TAG = 'tag_split';

/**
 * Tells the user how his reports get on, on whatever screen he is. It exists from the first report on that is made after
 * the app has started.
 */
@Injectable({ providedIn: 'root' })
export class ReportNotices {
  private readonly modals = inject(ModalController);
  private readonly user = inject(CurrentUser);
  private started?: HTMLIonModalElement;

  constructor() {
    inject(ReportGenerationService).failures$.subscribe((failure) => void this.tellFailure(failure));
    inject(JobQueueStateService)
      .reportGenerated$.pipe(filter(Boolean))
      .subscribe((answer) => void this.tellWarnings(answer as RepgenAnswer));
  }

  /** Ends when the user has read it, or the report is there. */
  async tellStart(): Promise<void> {
    const dialog = await this.show('reports.message.info.generating', 'reports.message.info.requested');
    this.started = dialog;
    await dialog.onDidDismiss();
    if (this.started === dialog) this.started = undefined;
  }

  private async tellFailure({ summary, explanation, errors }: RepgenError): Promise<void> {
    await this.started?.dismiss();
    const points = [{ heading: summary, text: explanation }, ...errors.map((text) => ({ text }))];
    await this.show('reports.message.error.title', 'reports.message.error.reportGenerating', points);
  }

  private async tellWarnings({ warnings = [] }: RepgenAnswer): Promise<void> {
    await this.started?.dismiss();
    const points = warnings
      .filter(({ type }) => type === SPLIT_TAG)
      .map(({ summary, description }) => ({ heading: summary, text: description }));
    const isTold = this.user.may(Permission.SHOW_REPORT_WARNINGS_MODAL_TO_HANDLE_REPGEN_WARNINGS_QUORVANE_APP);
    if (!points.length || !isTold) return;
    await this.show('reports.message.warning.title', 'reports.message.warning.reportGenerating', points);
  }

  private async show(title: string, message: string, points: NoticePoint[] = []): Promise<HTMLIonModalElement> {
    const modal = await this.modals.create({
      component: ReportNoticeDialog,
      componentProps: { title, message, points },
      cssClass: 'dialog',
    });
    await modal.present();
    return modal;
  }
}
