import { Injectable } from '@angular/core';
import { Survey } from '../../database/entities/surveys/survey';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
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

/** The surveys of the visits here. A survey comes once for each of its visits, which links the two. */
@Injectable({ providedIn: 'root' })
export class SurveyService extends Surveys {
  readonly modelStorageKey = 'surveys';
  override readonly fields = ['surveys.*', 'visits.id'];

  protected override readonly includedRows: IncludedRows[] = [
    {
      include: '',
      table: 'visit_surveys',
      columns: {
        uuid: (at) => visitId(at),
        visit_id: (at) => visitId(at),
        survey_id: 'id',
      },
    },
  ];

  protected override parents(): ParentRows {
    return {
      field: 'visits.id',
      type: 'string',
      ids: 'SELECT id FROM visits WHERE id IS NOT NULL AND deleted_at IS NULL',
    };
  }

  getSurveyByIdP(id: number): Promise<Survey | null> {
    return this.findOneLocalP({ id, deleted_at: null });
  }
}

/** Every survey that the back end assigns to the user. All of them are read at each run, with their questions. */
@Injectable({ providedIn: 'root' })
export class MySurveyService extends Surveys {
  readonly modelStorageKey = 'surveys';
  override readonly readPath = 'mobile-app/my-surveys';
  override readonly apiIncludes = ['questions'];

  protected override readonly includedRows: IncludedRows[] = [
    { include: 'questions', table: 'survey_questions', many: true },
  ];

  protected override window(): undefined {
    return undefined;
  }
}

/** The id of the visit that a survey came for: under the name of the field itself, or in the record of the visit. */
const visitId = (at: (path: string) => string): string => `ifnull(${at('"visits.id"')}, ${at('visits.id')})`;
