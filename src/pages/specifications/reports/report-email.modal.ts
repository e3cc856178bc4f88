/*
 * Shows a form for an e-mail with a report and hands the filled-in mail to the report generation
 * service. The opener passes two uuids: that of the specification goes along with the call, that
 * of the report is part of the mail itself. Saving the form starts the sending. Success shows a
 * message and closes the modal, a refusal shows a message and leaves it open, and another error
 * goes back to the form.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { LoggerService } from '../../../core/logger.service';
import { UtilityService } from '../../../core/utility.service';
import { ReportGenerationService } from '../../../services/specifications/report-generation.service';
import type { ReportEmail } from '../../../services/specifications/report-request';
import { editedCopy } from '../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../shared/pages/record-field';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import { isRefusal } from '../../../sync/remote-api.service';

const REFUSED = 'reports.message.sendEmail.refused';
const SENT = 'reports.message.sendEmail.success';

/** An e-mail with a report, which the back end sends. */
@Component({
  selector: 'modal-report-email',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal
    title="reports.message.sendEmail.title"
    saveText="buttons.send"
    [form]="form"
    (closed)="close()"
  >
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class ReportEmailModal {
  private readonly generation = inject(ReportGenerationService);
  private readonly logger = inject(LoggerService);
  private readonly utility = inject(UtilityService);

  readonly specificationUuid = input.required<string>();
  readonly reportUuid = input.required<string>();
  readonly close = closeOwnModal();

  /**
   * The report uuid is read inside functions because a required input throws when it is read
   * before Angular has set it, and class fields are initialised earlier than that.
   */
  protected readonly form = editedCopy<ReportEmail>({
    values: () => ({ to: '', cc: '', bcc: '', subject: '', content: '', report_uuid: this.reportUuid() }),
    keptFor: () => this.reportUuid(),
    save: (mail) => this.send(mail),
  });
  protected readonly cards: RecordCard<ReportEmail>[] = [
    {
      fields: [
        { label: 'reports.form.email.to', name: 'to', wide: true },
        { label: 'reports.form.email.cc', name: 'cc', wide: true },
        { label: 'reports.form.email.bcc', name: 'bcc', wide: true },
        { label: 'reports.form.email.subject', name: 'subject', wide: true },
        { label: 'reports.form.email.content', name: 'content', kind: 'long' },
      ],
    },
  ];

  private async send(mail: ReportEmail): Promise<void> {
    try {
      await this.generation.sendReportEmail(this.specificationUuid(), mail);
    } catch (error) {
      const details = {
        section: 'send-specification-report-email',
        specification_uuid: this.specificationUuid(),
        error,
      };
      // Logged before the kinds of error are told apart, so a refusal leaves an entry too. Nothing
      // waits for the logger.
      void this.logger.error('Error trying to send specification report email.', details);
      // An error that is no refusal rejects the promise that save gave to the form, and no message
      // is shown from here.
      if (!isRefusal(error)) throw error;
      this.utility.presentI18nToast({ key: REFUSED, color: 'danger', ends: [SENT] });
      // Returns before the call of close, so the user still has the modal in front of him after a
      // refusal.
      return;
    }
    this.utility.presentI18nToast({ key: SENT, color: 'success', ends: [REFUSED] });
    this.close();
  }
}
