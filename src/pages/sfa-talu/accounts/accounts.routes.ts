/*
 * Loads the page of my-accounts only once its route is opened.
 */
import type { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: 'my-accounts',
    loadComponent: () => import('./my-accounts/my-accounts.page').then((file) => file.MyAccountsPage),
  },
];
