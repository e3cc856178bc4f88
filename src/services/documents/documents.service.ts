import { Injectable } from '@angular/core';
import { Document } from '../../database/entities/documents/document';
import { liveIds } from '../../database/sql';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** The documents of the folders on this device. Their files stay on the back end. */
@Injectable({ providedIn: 'root' })
export class DocumentsService extends BaseRemoteModelService<Document> {
  readonly modelType = Document;
  readonly tableAlias = 'document';
  readonly modelApiPath = 'documents';
  readonly modelStorageKey = 'documents';

  protected override parents(): ParentRows {
    return { field: 'folder_id', ids: liveIds('document_folders') };
  }

  /** Browsers and viewers fetch the file there without a login. */
  fileUrl({ uuid }: Pick<Document, 'uuid'>): string {
    return this.api.url(this.modelApiPath, uuid, 'download');
  }
}
