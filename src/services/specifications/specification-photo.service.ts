/*
 * Sets up the general attachment service for one type of picture that belongs to specifications;
 * the work itself is inherited.
 */
import { Injectable } from '@angular/core';
import { SpecificationAttachmentType } from '../../database/entities/system/attachment';
import { AttachmentService } from '../../sync/attachments/attachment.service';
import { LOCAL_SPECIFICATIONS } from './local-specifications';

/** The pictures of the buildings. A file comes when its specification is shown. */
@Injectable({ providedIn: 'root' })
export class SpecificationPhotoService extends AttachmentService {
  override readonly modelStorageKey: string = 'specification-photo';
  override readonly attachmentType: number = SpecificationAttachmentType.SPECIFICATION_PHOTO;
  override readonly uploadApiRoute = 'specifications';
  override readonly relatedModelEntity = 'Specification';
  override readonly apiIncludes = ['specifications'];
  override readonly saveLocally = false;

  protected override parents() {
    // Only the field differs from the shared parents. It names a column of the related
    // specifications, the same relation that `apiIncludes` lists.
    return { ...LOCAL_SPECIFICATIONS, field: 'specifications.id' };
  }
}
