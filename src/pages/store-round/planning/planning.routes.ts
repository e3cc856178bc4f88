/*
 * Maps the addresses of the planning screens to their pages, whose code is fetched only when a
 * route is opened.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'visit-planning',
    loadComponent: () => import('./plan-list/visit-planning.page').then((file) => file.VisitPlanningPage),
  },
  {
    path: 'visit-planning/visit-plan-detail/:uuid',
    // The list of plans navigates here by the full address, so a changed path has to be changed
    // there as well.
    loadComponent: () => import('./plan-detail/visit-plan-detail.page').then((file) => file.VisitPlanDetailPage),
  },
  {
    path: 'template-list',
    loadComponent: () => import('./template-list/template-list.page').then((file) => file.TemplateListPage),
  },
  {
    path: 'template-list/template-detail',
    // Without a uuid the page begins an empty template instead of loading one.
    loadComponent: () => import('./template-detail/template-detail.page').then((file) => file.TemplateDetailPage),
  },
  {
    path: 'template-list/template-detail/:uuid',
    loadComponent: () => import('./template-detail/template-detail.page').then((file) => file.TemplateDetailPage),
  },
  {
    path: 'todo-list',
    loadComponent: () => import('./todo-list/todo-list.page').then((file) => file.TodoListPage),
  },
];
