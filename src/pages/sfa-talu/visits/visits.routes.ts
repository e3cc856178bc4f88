/*
 * Loads the visit detail page on demand, for the uuid in the path.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'visit-detail/:uuid',
    loadComponent: () => import('./visit-detail/visit-detail.page').then((file) => file.VisitDetailPage),
  },
];
