/*
 * Lists the generated reports of a specification and offers to view or mail each of them. The page
 * passes in the live read, so this component does not load the list itself but shows its state,
 * retries it and turns its value into rows with a version. Viewing opens the download address of
 * the file in the document viewer. Mailing goes through ReportMail, and its button appears only if
 * the user needs no approval or the specification has been approved.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { eyeOutline, mailOutline } from 'ionicons/icons';
import { LoggerService } from '../../../core/logger.service';
import { ApprovalStatus } from '../../../database/entities/approvals/approval';
import type { Attachment } from '../../../database/entities/system/attachment';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { DocumentViewerService } from '../../../shared/documents/document-viewer.service';
import type { LiveRead } from '../../../shared/lists/live-read';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { CardComponent } from '../../../shared/ui/card.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { RemoteApi } from '../../../sync/remote-api.service';
import { OpenSpecification } from '../open-specification';
import { ReportMail } from './report-mail.service';
import { versionOf } from './report-version';

/** The reports that were made of a specification. Their files stay on the back end. */
@Component({
  selector: 'app-report-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    DateFormatPipe,
    IonButton,
    IonIcon,
    ListStateComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-card title="reports.generated">
    <app-list-state
      [state]="reports().state()"
      text="reports.message.info.noReportsGenerated"
      (retry)="reports().reload()"
    />
    @if (rows().length) {
      <app-rows>
        @for (row of rows(); track row.report.uuid) {
          <app-row (tapped)="view(row.report)">
            <span>
              <strong>{{ row.report.title }}</strong>
              <small
                >{{ 'reports.version' | translate }} {{ row.version }} ·
                {{ row.report.created_at | dateFormat: 'LL' }}</small
              >
            </span>
            <ion-button
              slot="actions"
              fill="clear"
              [attr.aria-label]="'reports.view' | translate"
              (click)="view(row.report)"
            >
              <ion-icon slot="icon-only" aria-hidden="true" [icon]="viewIcon" />
            </ion-button>
            @if (mayMail()) {
              <ion-button
                slot="actions"
                fill="clear"
                [attr.aria-label]="'reports.send' | translate"
                [disabled]="mail.running()"
                (click)="mail.start(row.report)"
              >
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="mailIcon" />
              </ion-button>
            }
          </app-row>
        }
      </app-rows>
    }
  </app-card>`,
  styles: `
    app-row ion-button {
      --padding-start: 0;
      --padding-end: 0;
      width: 44px;
    }
  `,
})
export class ReportListComponent {
  private readonly api = inject(RemoteApi);
  private readonly logger = inject(LoggerService);
  private readonly mails = inject(ReportMail);
  /**
   * Only the signal is kept, as nothing else of the open specification is needed here.
   */
  private readonly specification = inject(OpenSpecification).specification;
  /**
   * A user without the permission to request approvals may mail at once; one who has it must wait
   * for the status APPROVED. A specification that is not there counts as not approved.
   */
  private readonly user = inject(CurrentUser);
  private readonly viewer = inject(DocumentViewerService);
  /**
   * A template reaches only members of its class, so the imported icons are repeated as fields.
   */
  protected readonly viewIcon = eyeOutline;
  protected readonly mailIcon = mailOutline;

  /**
   * The page owns this read and also takes from it whether a report exists, so a reload from here
   * shows in both places.
   */
  readonly reports = input.required<LiveRead<Attachment[]>>();

  /**
   * A value that is not there yet gives no rows, and the template then draws only the list state.
   * The version is worked out when the reports change, not on each rendering. Metadata of
   * [{"format":"docx"},{"version":2}] shows 2; where no version is found it is null, which Angular
   * renders as nothing.
   */
  protected readonly rows = computed(() =>
    (this.reports().value() ?? []).map((report) => ({ report, version: versionOf(report) })),
  );
  /** What needs an approval goes to the customer only with it. */
  protected readonly mayMail = computed(
    () =>
      !this.user.may(Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP) ||
      this.specification()?.approval_status_id === ApprovalStatus.APPROVED,
  );
  /**
   * One action serves all rows, so while one report is being mailed the mail buttons of the others
   * are disabled too. The specification can be asserted because the page renders this list only
   * while there is one.
   */
  protected readonly mail = singleAction(
    (report: Attachment) => this.mails.send(report, this.specification()!),
    'specification-report',
  );

  /**
   * Both a tap on the row and the button with the eye lead here.
   */
  protected view({ id, uuid }: Attachment): void {
    // Its address opens the report without a login, so the log does not have it.
    void this.logger.debug('Loading office file', { section: 'specification-report', id });
    // The address is built from the uuid, whereas the log entry above names the report by its id.
    // Nothing here waits for the viewer.
    void this.viewer.openOfficeFile(this.api.url('attachments', uuid, 'download'));
  }
}
