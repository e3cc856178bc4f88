import { Survey } from '../../database/entities/surveys/survey';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { IncludedRows, RowSource } from '../../sync/row-source';

/** What all services of the table have in common. */
export abstract class Surveys extends BaseRemoteModelService<Survey> {
  readonly modelType = Survey;
  readonly tableAlias = 'survey';
  readonly modelApiPath = 'surveys';

  protected readonly includedRows: IncludedRows[] = [];

  protected override source(): RowSource {
    return {
      table: this.getTableName(),
      // A survey for no type of store is one of visits and campaigns.
      columns: { sfa_store_types_ids: (at) => `nullif(${at('sfa_store_types_ids')}, '[]')` },
      includes: this.includedRows,
    };
  }
}
