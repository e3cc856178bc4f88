/*
 * Asks the back end in one request for the documents of a system set and divides the rows by their
 * type into templates and attachments. Each row is then unfolded into one entry for each of its
 * files, so a row with two files gives two entries with the same id and name. Rows without files
 * give none.
 */
import { inject, Injectable } from '@angular/core';
import { ReportAttachmentType } from '../../database/entities/system/attachment';
import { RemoteApi, type RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import type { ReportDocument } from './report-request';

type Files = { data?: { links: { uri_full: string } }[] } | null | undefined;

export interface ReportDocuments {
  templates: ReportDocument[];
  attachments: ReportDocument[];
}

/** What the back end offers for the reports of a system set. Nothing of it is kept here. */
@Injectable({ providedIn: 'root' })
export class SpecificationDocumentService {
  private readonly api = inject(RemoteApi);

  async findRemoteDocuments(systemSetId: number | null): Promise<ReportDocuments> {
    const query = and(rule('system_set_id', 'equal', systemSetId));
    const rows = await this.api.rows(this.api.url('specification-documents'), { query, limit: 1000 });
    const { REPORT_TEMPLATE, REPORT_ATTACHMENT } = ReportAttachmentType;
    // The two kinds carry their files under different members, so type and member must be changed
    // together. A link ending in `attachments/7` becomes `attachments/rackspace/7/download`.
    return {
      templates: documents(rows, REPORT_TEMPLATE, 'templates'),
      attachments: documents(rows, REPORT_ATTACHMENT, 'specificationAttachments'),
    };
  }
}

/** One for each file. */
const documents = (rows: RemoteRow[], type: ReportAttachmentType, member: string): ReportDocument[] =>
  rows
    .filter((row) => row['type_id'] === type)
    .flatMap((row) =>
      ((row[member] as Files)?.data ?? []).map(({ links }) => ({
        id: row['id'] as number,
        name: row['name'] as string,
        url: `${links.uri_full.replace('attachments/', 'attachments/rackspace/')}/download`,
      })),
    );
