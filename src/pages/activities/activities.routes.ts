/*
 * Shows the calendar at the empty path and loads the visit page when first opened.
 */
import type { Routes } from '@angular/router';
import { ActivitiesPage } from './calendar/activities.page';

export const routes: Routes = [
  { path: '', component: ActivitiesPage },
  {
    path: 'visit-detail/:uuid',
    loadComponent: () => import('./visit-detail/visit-detail.page').then((file) => file.VisitDetailPage),
  },
];
