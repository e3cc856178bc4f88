/*
 * Gives the photo service a storage key and an attachment type for logos, and leaves all else to
 * it, so a change there reaches the logos too.
 */
import { Injectable } from '@angular/core';
import { SpecificationAttachmentType } from '../../database/entities/system/attachment';
import { SpecificationPhotoService } from './specification-photo.service';

/** The logos of the customers, one for each specification. */
@Injectable({ providedIn: 'root' })
export class SpecificationCustomerLogoService extends SpecificationPhotoService {
  override readonly modelStorageKey = 'specification-customer-logo';
  override readonly attachmentType = SpecificationAttachmentType.SPECIFICATION_CUSTOMER_LOGO;
}
