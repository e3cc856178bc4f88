/*
 * Reads reports into the local attachments table and lists them for a specification. Other kinds
 * of attachments share that table, so the type is part of the remote window, of the condition for
 * own rows and of both queries below. The regular reading and the fetching of a single new report
 * use the same column mapping.
 */
import { Injectable } from '@angular/core';
import { Attachment, SpecificationAttachmentType } from '../../database/entities/system/attachment';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { LOCAL_SPECIFICATIONS } from './local-specifications';

const TYPE = SpecificationAttachmentType.SPECIFICATION_REPORT;

/** The reports that were made of the specifications. Their files stay on the back end. */
@Injectable({ providedIn: 'root' })
export class SpecificationReportService extends BaseRemoteModelService<Attachment> {
  readonly modelType = Attachment;
  readonly tableAlias = 'attachments';
  readonly modelApiPath = 'attachments';
  readonly modelStorageKey = 'specification-report';
  override readonly apiIncludes = ['specifications'];
  override readonly limit = 1000;

  protected override parents() {
    return { ...LOCAL_SPECIFICATIONS, field: 'specifications.id' };
  }

  protected override window(since: string): RemoteQuery {
    return and(rule('type_id', 'equal', TYPE), changedSince(since));
  }

  protected override ownRows(): string {
    return `t.type_id = ${TYPE}`;
  }

  protected override source(): RowSource {
    // The specification comes nested in the row, as the first of its related ones. So
    // `specifications` has to be included in whatever request supplies the rows.
    return { table: this.getTableName(), columns: { specification_id: 'specifications.data[0].id' } };
  }

  /** Those of a specification, the newest first. */
  getReports(specificationId: number): Promise<Attachment[]> {
    const wanted = { deleted_at: null, specification_id: specificationId, type_id: TYPE };
    const rules = Object.entries(wanted).map(([property, value]) => ({ property, operator: '=', value }));
    return this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'created_at', order: 'DESC' } });
  }

  /** Brings the report that was just made, by the number that the customer knows the specification under. */
  async saveGeneratedReport(adviceNumber: string): Promise<void> {
    const query = and(rule('title', 'equal', adviceNumber, 'string'), rule('type_id', 'equal', TYPE));
    // Without the include the mapping in `source` would find no specification id, and `getReports`
    // looks reports up by that id.
    const reports = await this.findRemoteP({ query, include: this.apiIncludes });
    // Stored before anyone is notified, so that whoever reads again on the notice finds the
    // report. A failed request rejects before either step.
    await storeRows(this.databaseService, this.source(), reports);
    this.notifyUpdatedData(reports as { uuid: string }[]);
  }
}
