import { Injectable } from '@angular/core';
import { AttachmentType } from '../../database/entities/system/attachment';
import { AttachmentService } from '../../sync/attachments/attachment.service';

/** The photos of availability checks. A file comes when its photo is shown. */
@Injectable({ providedIn: 'root' })
export class AccountProductClusterAttachmentService extends AttachmentService {
  override readonly modelStorageKey = 'account-product-cluster-attachments';
  override readonly attachmentType = AttachmentType.ACCOUNT_PRODUCT_CLUSTER;
  override readonly uploadApiRoute = 'account-product-clusters';
  override readonly relatedModelEntity = 'AccountProductClusters';
  override readonly apiIncludes = ['accountProductCluster'];
  override readonly saveLocally = false;
}
