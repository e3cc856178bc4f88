/*
 * Chooses between two ways of mailing a report and carries out the first itself. If the device's
 * mail program takes files and the user prefers it, the report is downloaded, encoded and handed
 * over as an attachment with a translated subject and body. Otherwise a form opens that has the
 * back end send the mail, for which only the two uuids are needed.
 */
import { inject, Injectable } from '@angular/core';
import { TranslationService } from '../../../core/translation.service';
import { UtilityService } from '../../../core/utility.service';
import type { Specification } from '../../../database/entities/specifications/specification';
import type { Attachment } from '../../../database/entities/system/attachment';
import { Files } from '../../../platform/files';
import { Mail } from '../../../platform/mail';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { AttachmentTransfer } from '../../../sync/attachments/attachment-transfer.service';
import { ReportEmailModal } from './report-email.modal';

/**
 * The media type of Word documents in the docx format, matching the ending given to the
 * attachment.
 */
const TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** Mails a report to the customer: from the user's own mail program, or by the back end. */
@Injectable({ providedIn: 'root' })
export class ReportMail {
  private readonly confirm = inject(ConfirmService);
  private readonly files = inject(Files);
  private readonly mail = inject(Mail);
  private readonly pickers = inject(PickerService);
  private readonly transfer = inject(AttachmentTransfer);
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);

  async send(report: Attachment, specification: Specification): Promise<void> {
    // Where no program takes files this is false at once, and the user is not asked.
    const isOwnProgram =
      (await this.mail.takesFiles()) && (await this.confirm.askEither('reports.message.dialog.emailApp'));
    if (isOwnProgram) await this.compose(report, specification);
    // Compared strictly with false: an answer such as undefined starts neither way.
    if (isOwnProgram === false) {
      await this.pickers.open(ReportEmailModal, { specificationUuid: specification.uuid, reportUuid: report.uuid });
    }
  }

  private async compose({ uuid, title }: Attachment, { id, project_name }: Specification): Promise<void> {
    const loading = await this.utility.presentI18nLoadingP('reports.message.sendEmail.loading');
    try {
      const parameters = { specificationId: id, projectName: project_name ?? '' };
      const text = (name: string) => this.translation.translate(`reports.message.sendEmail.${name}`, parameters);
      const attachment = { name: `${title}.docx`, base64: await this.fetch(uuid), type: TYPE };
      await this.mail.compose({ subject: await text('subject'), body: await text('body'), attachments: [attachment] });
    } finally {
      // Runs after a failed download or translation as well, so the loading indicator does not
      // stay; the error still reaches the caller.
      loading.dismiss();
    }
  }

  private async fetch(uuid: string): Promise<string> {
    const file = await this.transfer.download(uuid);
    try {
      // A data URL such as data:text/plain;base64,QUJD is split into its header and QUJD. Base64
      // contains no comma, so the second part is the whole content.
      return (await this.files.readDataUrl(file)).split(',')[1];
    } finally {
      // The download is only a passing copy and is removed even if reading fails. A failed removal
      // is swallowed, as it would otherwise replace the result or the first error.
      await this.files.remove(file).catch(() => undefined);
    }
  }
}
