import { Injectable } from '@angular/core';
import type { IncludedRows } from '../../sync/row-source';
import { Surveys } from './surveys';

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
