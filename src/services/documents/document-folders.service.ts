import { Injectable } from '@angular/core';
import { DocumentFolder } from '../../database/entities/documents/document-folder';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';

/** The folders of the retail standards. */
@Injectable({ providedIn: 'root' })
export class DocumentFoldersService extends BaseRemoteModelService<DocumentFolder> {
  readonly modelType = DocumentFolder;
  readonly tableAlias = 'document_folder';
  readonly modelApiPath = 'document-folders';
  readonly modelStorageKey = 'documents-folders';

  protected override window(since: string): RemoteQuery {
    return and(rule('parentFolder.name', 'equal', 'Retail Standard', 'string'), changedSince(since));
  }
}
