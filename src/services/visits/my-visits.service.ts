import { Injectable } from '@angular/core';
import { VisitService } from './visit.service';

/** The user's own visits, as the back end chooses them. */
@Injectable({ providedIn: 'root' })
export class MyVisitsService extends VisitService {
  override readonly readPath = 'mobile-app/my-visits';
  override readonly modelStorageKey = 'my-visits';
}
