import type { Routes } from '@angular/router';
import { CheckInPage } from './check-in/check-in.page';
import { CheckListPage } from './check-lists/check-list.page';
import { CheckListsPage } from './check-lists/check-lists.page';
import { VisitsPage } from './visits/visits.page';

const CHECK_LISTS = 'visit-execution/check-in/execution-survey-list';

export const routes: Routes = [
  { path: 'visit-execution', component: VisitsPage },
  { path: 'visit-execution/visit-detail/:uuid', component: CheckInPage },
  { path: CHECK_LISTS, component: CheckListsPage },
  { path: `${CHECK_LISTS}/execution-survey`, component: CheckListPage },
];
