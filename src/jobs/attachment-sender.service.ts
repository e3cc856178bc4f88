import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import { Attachment, AttachmentType, SpecificationAttachmentType } from '../database/entities/system/attachment';
import { unsent } from '../sync/row-markers';
import type { PushResult } from '../sync/row-push';
import { SyncSection } from '../sync/sync-section';
import { ModelServices, type ServiceName } from '../services/model-services';
import type { RecordSender, SendingJob } from './record-sender';

const { SPECIFICATION_CUSTOMER_LOGO, SPECIFICATION_PHOTO, SPECIFICATION_REPORT, SPECIFICATION_SURFACE_PHOTO } =
  SpecificationAttachmentType;

/** The service that sends the attachments of a type. */
const SERVICES: Partial<Record<number, ServiceName>> = {
  [SPECIFICATION_REPORT]: 'SpecificationReportService',
  [SPECIFICATION_SURFACE_PHOTO]: 'SpecificationSurfacePhotoService',
  [SPECIFICATION_PHOTO]: 'SpecificationPhotoService',
  [SPECIFICATION_CUSTOMER_LOGO]: 'SpecificationCustomerLogoService',
  [AttachmentType.PHOTO]: 'VisitAttachmentService',
  [AttachmentType.ACCOUNT_PRODUCT_CLUSTER]: 'AccountProductClusterAttachmentService',
};

/** Sends a file through the service of its type. */
@Injectable({ providedIn: 'root' })
export class AttachmentSender implements RecordSender {
  private readonly database = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  private readonly services = inject(ModelServices);

  /** Photos of survey answers and surfaces are not among them: they leave with these. */
  async unsentUuids(): Promise<string[]> {
    const sql =
      `SELECT uuid FROM attachments AS t WHERE ifnull(survey_uuid, '') = '' AND ${unsent('t')} ` +
      `AND type_id IN (SELECT value FROM json_each(?)) AND type_id <> ${SPECIFICATION_SURFACE_PHOTO}`;
    return columnValues<string>(this.database, { sql, values: [JSON.stringify(Object.keys(SERVICES).map(Number))] });
  }

  async push(uuid: string, sending: SendingJob): Promise<PushResult> {
    const { survey_uuid, type_id } = (await this.database.getRepository(Attachment).findOne({ uuid }))!;
    const name = survey_uuid ? 'SurveyAnswerAttachmentService' : SERVICES[type_id];
    const service = name && (await this.services.find(name));
    if (service) return service.push(uuid);
    // Nothing has left, so nothing may be told as sent.
    sending.isSilent = true;
    const details = { section: SyncSection.SINGLE_ENTITY, attachment_type_id: type_id, uuid, sync_id: sending.syncId };
    void this.logger.warn('This attachment type is not supported yet.', details);
    return 'nothing to send';
  }
}
