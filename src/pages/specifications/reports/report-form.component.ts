import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { Timers } from '../../../core/timers';
import type { ReportDocument, ReportRequest } from '../../../services/specifications/report-request';
import { SpecificationDocumentService } from '../../../services/specifications/specification-document.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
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
import { chaptersOf } from './report-chapters';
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
            <app-row ofOne [checked]="document === template()" (tapped)="templateUrl.set(document.url)">
              <span>{{ document.name }}</span>
            </app-row>
          }
        </app-rows>
      </app-card>
      @if (chapters().length) {
        <app-card title="reports.specificationParts.label">
          <app-rows>
            @for (chapter of chapters(); track chapter.id) {
              <app-row [checked]="chapter.value" (tapped)="toggleChapter(chapter.id)">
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
        <app-reorder-list [rows]="attachments()" [disabled]="!isReordering()" (reordered)="reorder($event)">
          <app-row
            *appRow="let document of attachments()"
            [still]="isReordering()"
            [checked]="isReordering() ? null : chosen().has(document.url)"
            (tapped)="toggle(document)"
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
  private readonly user = inject(CurrentUser);
  protected readonly specification = inject(OpenSpecification);

  private readonly systemSet = computed(() => this.specification.specification()?.system_set_id ?? null);
  protected readonly documents = liveRead({ read: () => this.readDocuments(this.systemSet()) });
  protected readonly templateUrl = signal('');
  /** Another system set has other ones. */
  protected readonly template = computed(() =>
    this.documents.value()?.templates.find(({ url }) => url === this.templateUrl()),
  );
  /** Also while the specification is read anew, what was chosen stays. */
  private readonly suggested = computed(
    () => {
      const specification = this.specification.specification();
      const mayChoose = this.user.may(Permission.FILL_REPORT_CHAPTERS_AT_SPECIFICATION_REPORTS_PAGE_QUORVANE_APP);
      return specification ? chaptersOf(specification, mayChoose) : [];
    },
    { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
  );
  protected readonly chapters = linkedSignal(() => this.suggested());
  private readonly order = signal<readonly string[]>([]);
  protected readonly attachments = computed(() => {
    const order = this.order();
    const place = ({ url }: ReportDocument) => (order.includes(url) ? order.indexOf(url) : order.length);
    return [...(this.documents.value()?.attachments ?? [])].sort((a, b) => place(a) - place(b));
  });
  protected readonly chosen = signal<ReadonlySet<string>>(new Set());
  protected readonly isReordering = signal(false);

  protected readonly generate = singleAction(async () => {
    const request: ReportRequest = {
      specificationId: this.specification.specification()!.id!,
      template: this.template()!,
      reportChapters: this.chapters(),
      attachments: this.attachments().filter(({ url }) => this.chosen().has(url)),
    };
    await this.queue.dispatch({
      name: REPORT_JOB,
      event: 'generateSpecificationReport',
      eventParams: { ...request },
      finishMessage: { success: 'reports.message.info.generatedSuccessfully' },
    });
    // It covers the button, so that a burst of taps makes one report.
    await this.notices.tellStart();
  }, 'generate-report');

  protected toggleChapter(id: string): void {
    this.chapters.update((chapters) =>
      chapters.map((chapter) => (chapter.id === id ? { ...chapter, value: !chapter.value } : chapter)),
    );
  }

  protected toggle({ url }: ReportDocument): void {
    this.chosen.update((chosen) => {
      const next = new Set(chosen);
      if (!next.delete(url)) next.add(url);
      return next;
    });
  }

  protected reorder(documents: readonly ReportDocument[]): void {
    this.order.set(documents.map(({ url }) => url));
  }

  private readDocuments(systemSet: number | null) {
    return new Promise<Awaited<ReturnType<SpecificationDocumentService['findRemoteDocuments']>>>((resolve, reject) => {
      const cancel = this.timers.after(PATIENCE, () => reject(new Error('The documents of reports took too long.')));
      this.documentService.findRemoteDocuments(systemSet).then(resolve, reject).finally(cancel);
    });
  }
}
