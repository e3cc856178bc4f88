/*
 * Maps the addresses of the order pages to components, each of which is loaded only when its route
 * is opened.
 */
import type { Routes } from '@angular/router';

/**
 * Shared by the two addresses of the detail page, so that both load the same component; the longer
 * one also carries an accountId.
 */
const order = () => import('./order-detail/order-detail.page').then((file) => file.OrderDetailPage);

export const routes: Routes = [
  {
    path: 'order-dashboard',
    loadComponent: () => import('./order-dashboard/order-dashboard.page').then((file) => file.OrderDashboardPage),
  },
  { path: 'order-detail/:uuid', loadComponent: order },
  {
    path: 'order-list',
    loadComponent: () => import('./order-list/order-list.page').then((file) => file.OrderListPage),
  },
  // As links of other systems name it.
  { path: 'order/:uuid/new/:accountId', loadComponent: order },
  {
    path: 'visit-detail/sales-promo-contract-info/:uuid',
    loadComponent: () => import('./promo-contract/promo-contract.page').then((file) => file.PromoContractPage),
  },
];
