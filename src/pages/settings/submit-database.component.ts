/*
 * Offers a settings row that asks for a title and a description in a modal and then queues a job
 * for the database upload. The row is disabled when the parent allows no upload and while a
 * submission is running. The user's words stay in draft until the job is dispatched.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { AppStateService } from '../../core/app-state.service';
import { singleAction } from '../../shared/ui/single-action';
import { answerOf } from '../../shared/ui/window-answer';
import { JobQueueService } from '../../sync/queue/job-queue.service';
import { SettingRowComponent } from './setting-row.component';
import { SubmitDatabaseModal, type Submission } from './submit-database.modal';

@Component({
  selector: 'app-submit-database',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SettingRowComponent, TranslatePipe],
  template: `<app-setting-row
    title="settings.labels.submitDatabase"
    [detail]="'settings.labels.submissionRequests' | translate: { performedUpdates: performedUpdates() }"
    [disabled]="!isAbleToUpload() || submission.running()"
    (tapped)="submission.start()"
  />`,
})
export class SubmitDatabaseComponent {
  private readonly appState = inject(AppStateService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly modals = inject(ModalController);
  readonly isAbleToUpload = input(true);
  readonly performedUpdates = input(0);

  protected readonly submission = singleAction(() => this.compressAndSendDb(), 'settings');
  /** What the user wrote and could not send yet. */
  private draft: Submission = {};

  private async compressAndSendDb(): Promise<void> {
    const application = this.appState.state.appInfo?.name;
    const modal = await this.modals.create({ component: SubmitDatabaseModal, componentProps: { draft: this.draft } });
    const { data } = await answerOf<Submission>(modal);
    // No data means the modal was left without submitting, and the draft stays as it was. A
    // submission with both fields blank answers with an empty object, which is truthy and goes on.
    if (!data) return;
    // Kept before the dispatch: if that rejects, the last line is not reached and the next modal
    // opens with these words.
    this.draft = data;
    await this.jobQueue.dispatch({
      name: 'database_update',
      event: 'performDbUpload',
      eventParams: { application, title: data.title ?? '', description: data.description ?? '' },
      finishMessage: {
        success: 'settings.message.info.submitDb.success',
        error: 'settings.message.info.submitDb.error',
      },
    });
    this.draft = {};
  }
}
