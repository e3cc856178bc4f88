import { Injectable } from '@angular/core';
import { UserPreTreatment } from '../../database/entities/specifications/bookmarks';
import { BookmarkService } from './bookmark.service';

/** The user's favourite pre-treatments. */
@Injectable({ providedIn: 'root' })
export class UserPreTreatmentService extends BookmarkService<UserPreTreatment> {
  protected readonly itemColumn = 'pre_treatment_id';

  readonly modelType = UserPreTreatment;
  readonly tableAlias = 'user_pre_treatment';
  readonly modelApiPath = 'user-pre-treatments';
  readonly modelStorageKey = 'user-pre-treatment';
}
