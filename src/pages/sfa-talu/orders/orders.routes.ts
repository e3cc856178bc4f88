/*
 * Maps two order paths to their pages, and fetches the code of each only when it is opened.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'order-dashboard',
    loadComponent: () => import('./order-dashboard/order-dashboard.page').then((file) => file.OrderDashboardPage),
  },
  {
    path: 'order-list',
    loadComponent: () => import('./order-list/order-list.page').then((file) => file.OrderListPage),
  },
];
