import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'order-list',
    loadComponent: () => import('./order-list/order-list.page').then((file) => file.OrderListPage),
  },
];
