import { Injectable } from '@angular/core';
import { AttachmentType } from '../../database/entities/system/attachment';
import { AttachmentService } from '../../sync/attachments/attachment.service';
import type { ParentRows } from '../../sync/known-parents';

/** The photos taken at the check-in of store visits. */
@Injectable({ providedIn: 'root' })
export class VisitAttachmentService extends AttachmentService {
  override readonly modelStorageKey = 'visit-photo';
  override readonly attachmentType = AttachmentType.PHOTO;
  override readonly uploadApiRoute = 'visits';
  override readonly relatedModelEntity = 'Visit';
  override readonly apiIncludes = ['visits'];
  /** A manager's team takes thousands a year. Those taken here stay here. */
  override readonly saveLocally = false;

  protected override parents(): ParentRows {
    return {
      field: 'visits.uuid',
      type: 'string',
      ids: "SELECT uuid AS id FROM visits WHERE deleted_at IS NULL AND ifnull(visit_plan_uuid, '') <> ''",
    };
  }
}
