/*
 * Maps the account list and the detail page of one account, found by its uuid, to components whose
 * code is loaded when the route is first opened.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'my-accounts',
    loadComponent: () => import('./my-accounts/my-accounts.page').then((file) => file.MyAccountsPage),
  },
  {
    path: 'account-detail/:uuid',
    loadComponent: () => import('./account-detail/account-detail.page').then((file) => file.AccountDetailPage),
  },
];
