import { Injectable } from '@angular/core';
import { Survey } from '../../database/entities/surveys/survey';
import { liveIds } from '../../database/sql';
import type { ParentRows } from '../../sync/known-parents';
import type { IncludedRows } from '../../sync/row-source';
import { Surveys } from './surveys';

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
      ids: liveIds('visits'),
    };
  }

  getSurveyByIdP(id: number): Promise<Survey | null> {
    return this.findOneLocalP({ id, deleted_at: null });
  }
}

/** The id of the visit that a survey came for: under the name of the field itself, or in the record of the visit. */
const visitId = (at: (path: string) => string): string => `ifnull(${at('"visits.id"')}, ${at('visits.id')})`;
