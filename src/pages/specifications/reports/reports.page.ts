/*
 * Brings together the form that makes reports, the list of those made and the approval of the
 * specification. All parts hang on the open specification: without one only the page frame and its
 * title remain. The page holds the one live read of the reports, which feeds the list and tells
 * the approval buttons whether a report exists.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { SPECIFICATION } from '../../../services/approvals/approvables';
import { SpecificationReportService } from '../../../services/specifications/specification-report.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { RejectionComponent } from '../../../shared/approvals/rejection.component';
import { liveRead } from '../../../shared/lists/live-read';
import { specificationBadge } from '../../../shared/ui/approval-tone';
import { PageComponent } from '../../../shared/ui/page.component';
import { OpenSpecification } from '../open-specification';
import { ApprovalButtonsComponent } from './approval-buttons.component';
import { ReportFormComponent } from './report-form.component';
import { ReportListComponent } from './report-list.component';

/** The tab in which reports of a specification are made, approved and sent. */
@Component({
  selector: 'page-reports',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ApprovalButtonsComponent, PageComponent, RejectionComponent, ReportFormComponent, ReportListComponent],
  template: `<app-page tab="specifications.tabs.reports" [titleText]="open.name()" [badge]="badge()">
    @if (needsApproval()) {
      <app-approval-buttons slot="actions" [hasReport]="!!reports.value()?.length" />
    }
    @if (specification(); as specification) {
      @if (needsApproval()) {
        <app-rejection [kind]="SPECIFICATION" [record]="specification" />
      }
      <div class="halves">
        <app-report-form />
        <app-report-list [reports]="reports" />
      </div>
    }
  </app-page>`,
  styles: `
    .halves {
      display: grid;
      gap: 16px 20px;
    }
    @media (min-width: 768px) {
      .halves {
        grid-template-columns: repeat(2, minmax(0, 1fr));
      }
    }
  `,
})
export class ReportsPage {
  private readonly reportService = inject(SpecificationReportService);
  private readonly user = inject(CurrentUser);
  /**
   * Repeated as a field because the template cannot reach an imported constant.
   */
  protected readonly SPECIFICATION = SPECIFICATION;
  protected readonly open = inject(OpenSpecification);
  /**
   * Has to stand below open, since class fields are initialised from top to bottom.
   */
  protected readonly specification = this.open.specification;
  /**
   * Falls back to 0, so that the read below has a number even while no specification is there.
   */
  private readonly id = computed(() => this.specification()?.id ?? 0);

  protected readonly reports = liveRead({
    read: () => this.reportService.getReports(this.id()),
    isReady: this.open.isRead,
    tables: ['attachments'],
  });
  /**
   * Decides on the approval buttons, the rejection and the badge alike. The report list asks for
   * the same permission before it offers mailing, so the two belong together when one changes.
   */
  protected readonly needsApproval = computed(() =>
    this.user.may(Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP),
  );
  /**
   * Undefined, and so no badge, for users who need no approval and while no specification is
   * there.
   */
  protected readonly badge = computed(() =>
    this.needsApproval() && this.specification() ? specificationBadge(this.specification()!) : undefined,
  );
}
