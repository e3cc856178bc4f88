/*
 * Maps four planning paths to their pages, each fetched by a dynamic import only when its route is
 * opened. The uuid in the last path names the plan to show.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'visit-plan-dashboard',
    loadComponent: () => import('./dashboard/visits-dashboard.page').then((file) => file.VisitsDashboardPage),
  },
  {
    path: 'my-visit-plans',
    loadComponent: () => import('./my-visit-plans/my-visit-plans.page').then((file) => file.MyVisitPlansPage),
  },
  {
    path: 'my-teams-visit-plans',
    loadComponent: () => import('./team-visit-plans/team-visit-plans.page').then((file) => file.TeamVisitPlansPage),
  },
  {
    path: 'visit-plan/:uuid',
    loadComponent: () => import('./visit-plan/visit-plan.page').then((file) => file.VisitPlanPage),
  },
];
