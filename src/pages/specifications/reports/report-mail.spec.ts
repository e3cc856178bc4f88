import { expect, it, vi } from 'vitest';
import { createInjector } from '../../../../testing/injector';
import { platformProviders } from '../../../../testing/platform';
import { TranslationService } from '../../../core/translation.service';
import { UtilityService } from '../../../core/utility.service';
import { Specification } from '../../../database/entities/specifications/specification';
import { Attachment } from '../../../database/entities/system/attachment';
import { Mail } from '../../../platform/mail';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { AttachmentTransfer } from '../../../sync/attachments/attachment-transfer.service';
import { ReportMail } from './report-mail.service';

// Vitest hoists this above the imports, so the service gets the string 'form' in place of the
// component. The real modal is not loaded, and the expectation below can compare with a plain
// string.
vi.mock('./report-email.modal', () => ({ ReportEmailModal: 'form' }));

it('lets the back end send a report where no mail program of the phone takes files', async () => {
  const askEither = vi.fn();
  const open = vi.fn();
  // The service injects its dependencies when it is created, so even those that this branch does
  // not call need a provider. Empty objects are enough for them.
  const mails = createInjector([
    ...platformProviders(),
    { provide: ConfirmService, useValue: { askEither } },
    { provide: Mail, useValue: { takesFiles: async () => false } },
    { provide: PickerService, useValue: { open } },
    { provide: AttachmentTransfer, useValue: {} },
    { provide: TranslationService, useValue: {} },
    { provide: UtilityService, useValue: {} },
  ]).get(ReportMail);
  const [report, specification] = [new Attachment(), new Specification()];
  await mails.send(Object.assign(report, { uuid: 'r-1' }), Object.assign(specification, { uuid: 's-1' }));
  // Exactly one opening, with both uuids under the input names of the modal.
  expect(open).toHaveBeenCalledExactlyOnceWith('form', { specificationUuid: 's-1', reportUuid: 'r-1' });
  expect(askEither).not.toHaveBeenCalled();
});
