/*
 * Maps two paths to pages that are imported on demand, so these routes do not pull in their code.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'agenda',
    loadComponent: () => import('./agenda/agenda.page').then((file) => file.AgendaPage),
  },
  {
    path: 'workday-information',
    loadComponent: () =>
      import('./workday-information/workday-information.page').then((file) => file.WorkdayInformationPage),
  },
];
