/*
 * Maps the addresses of a visit and its tasks to pages whose code is imported when a route is
 * entered. The tasks built by laterTask share one page and differ in their path and in the name
 * handed over as data.
 */
import type { Route, Routes } from '@angular/router';

/** A task of visits that has no function yet. */
const laterTask = (path: string, task: string): Route => ({
  path: `visit-detail/${path}/:uuid`,
  data: { task },
  loadComponent: () => import('./later-tasks/later-task.page').then((file) => file.LaterTaskPage),
});

/**
 * A task address has one segment more than that of the visit itself, so the router tells them
 * apart although the shorter route comes first.
 */
export const routes: Routes = [
  {
    path: 'visit-detail/:uuid',
    loadComponent: () => import('./visit-detail/visit-detail.page').then((file) => file.VisitDetailPage),
  },
  laterTask('asset-check', 'Asset check'),
  laterTask('merchandising', 'Merchandising'),
  laterTask('store-feedback', 'Store feedback'),
  {
    path: 'visit-detail/product-display/:uuid',
    loadComponent: () => import('./later-tasks/product-display.page').then((file) => file.ProductDisplayPage),
  },
  {
    path: 'visit-detail/availability-check/:uuid',
    loadComponent: () =>
      import('./availability-check/availability-check.page').then((file) => file.AvailabilityCheckPage),
  },
];
