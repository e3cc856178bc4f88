/*
 * Lets the user put together a report and queues a job that generates it. The lists of templates
 * and attachments are read for the system set of the open specification, while what the user picks
 * lives in ReportChoice and so outlasts this component. The two are joined in computed signals:
 * the chosen address is looked up among the templates, and the attachments are sorted by the
 * user's order. Generating first settles pending input, then reads these signals, dispatches the
 * job and finally shows the start notice.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { Timers } from '../../../core/timers';
import type { ReportRequest } from '../../../services/specifications/report-request';
import { SpecificationDocumentService } from '../../../services/specifications/specification-document.service';
import { liveRead } from '../../../shared/lists/live-read';
import { ReorderListComponent } from '../../../shared/lists/reorder-list.component';
import { RowDirective } from '../../../shared/lists/row.directive';
import { CardComponent } from '../../../shared/ui/card.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { JobQueueService } from '../../../sync/queue/job-queue.service';
import { REPORT_JOB } from '../../../sync/queue/new-job';
import { OpenSpecification } from '../open-specification';
import { ReportChoice } from './report-choice';
import { ReportNotices } from './report-notices.service';

/** The user waits for the lists: what takes longer has failed. */
const PATIENCE = 30_000;

/** What a report is made of: a template, chapters, and further documents in an order. */
@Component({
  selector: 'app-report-form',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    ListStateComponent,
    ReorderListComponent,
    RowComponent,
    RowDirective,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-list-state
      [state]="documents.state()"
      text="reports.message.error.reportFail"
      (retry)="documents.reload()"
    />
    @if (documents.value(); as documents) {
      <app-card title="reports.template.label">
        <app-rows>
          @for (document of documents.templates; track document.url) {
            <app-row ofOne [checked]="document === template()" (tapped)="choice.template.set(document.url)">
              <span>{{ document.name }}</span>
            </app-row>
          }
        </app-rows>
      </app-card>
      @if (choice.chapters().length) {
        <app-card title="reports.specificationParts.label">
          <app-rows>
            @for (chapter of choice.chapters(); track chapter.id) {
              <app-row [checked]="chapter.value" (tapped)="choice.switch(chapter)">
                <span>{{ chapter.name | translate }}</span>
              </app-row>
            }
          </app-rows>
        </app-card>
      }
      <app-card title="reports.attachments">
        @if (attachments().length > 1) {
          <ion-button slot="actions" size="small" fill="clear" (click)="isReordering.set(!isReordering())">
            {{ (isReordering() ? 'buttons.done' : 'sections.sectionGroup.reorder') | translate }}
          </ion-button>
        }
        <app-reorder-list [rows]="attachments()" [disabled]="!isReordering()" (reordered)="choice.reorder($event)">
          <app-row
            *appRow="let document of attachments()"
            [still]="isReordering()"
            [checked]="isReordering() ? null : choice.isChosen(document)"
            (tapped)="choice.toggle(document)"
          >
            <span>{{ document.name }}</span>
          </app-row>
        </app-reorder-list>
      </app-card>
      <ion-button
        expand="block"
        [disabled]="!template() || specification.isContentLocked() || generate.running()"
        (click)="generate.start()"
      >
        {{ 'reports.button.generate' | translate }}
      </ion-button>
    }`,
})
export class ReportFormComponent {
  private readonly documentService = inject(SpecificationDocumentService);
  private readonly notices = inject(ReportNotices);
  private readonly queue = inject(JobQueueService);
  private readonly timers = inject(Timers);
  protected readonly choice = inject(ReportChoice);
  protected readonly specification = inject(OpenSpecification);

  /**
   * Reduced to the id, so that reading the same specification anew gives an equal value and does
   * not notify what depends on it. It is null while no specification is there.
   */
  private readonly systemSet = computed(() => this.specification.specification()?.system_set_id ?? null);
  protected readonly documents = liveRead({ read: () => this.readDocuments(this.systemSet()) });
  /**
   * The choice holds only an address. If the lists are not loaded or do not contain that address,
   * this is undefined, no row is checked and the generate button is disabled.
   */
  protected readonly template = computed(() =>
    this.documents.value()?.templates.find(({ url }) => url === this.choice.template()),
  );
  /**
   * With a remembered order of b, a and the documents a, b, c, the places are 1, 0 and 2, which
   * gives b, a, c. Documents without a place share the last one and keep their own order, because
   * the sort is stable.
   */
  protected readonly attachments = computed(() => this.choice.inOrder(this.documents.value()?.attachments ?? []));
  /**
   * While this is true the rows show no check marks, and the list can be dragged. The button that
   * switches it appears only with more than one attachment.
   */
  protected readonly isReordering = signal(false);

  /**
   * The order of steps matters: input has to be settled before the signals are read, and the job
   * has to be queued before the user is told that it is. The action lasts until the start notice
   * is dismissed, since that is awaited too.
   */
  protected readonly generate = singleAction(async () => {
    // When the input cannot be settled, nothing is queued.
    if (!(await this.specification.settleInput())) return;
    // With the general data another system set may have been saved.
    const template = this.template();
    // A template was chosen when the button was tapped, but a changed system set clears the choice
    // during the wait above. The lookup then finds nothing, and no report is queued with a
    // template of the former set.
    if (!template) return;
    // Chapters go along whether switched on or off, each with its value. Attachments are filtered
    // to the checked ones, and filter keeps the order that the user gave them.
    const request: ReportRequest = {
      specificationId: this.specification.specification()!.id!,
      template,
      reportChapters: this.choice.chapters(),
      attachments: this.attachments().filter((document) => this.choice.isChosen(document)),
    };
    // If queuing fails, the error leaves the action here and the start notice is not shown.
    await this.queue.dispatch({
      name: REPORT_JOB,
      event: 'generateSpecificationReport',
      eventParams: { ...request },
      finishMessage: { success: 'reports.message.info.generatedSuccessfully' },
    });
    // The dialog covers the button, so that several quick taps make one report.
    await this.notices.tellStart();
  }, 'generate-report');

  /**
   * Races the remote read against a timer. A promise settles only once, so whichever comes second
   * has no effect: an answer after the timeout is ignored.
   */
  private readDocuments(systemSet: number | null) {
    return new Promise<Awaited<ReturnType<SpecificationDocumentService['findRemoteDocuments']>>>((resolve, reject) => {
      const cancel = this.timers.after(PATIENCE, () => reject(new Error('The documents of reports took too long.')));
      // The timer is cancelled after success and failure alike, so it does not linger once the
      // read has ended.
      this.documentService.findRemoteDocuments(systemSet).then(resolve, reject).finally(cancel);
    });
  }
}
