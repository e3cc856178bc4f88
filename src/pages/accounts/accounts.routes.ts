/*
 * Maps the paths of the accounts area to its pages; the order page is a sibling of the account
 * page, not its child, and so replaces it on screen.
 */
import type { Routes } from '@angular/router';
import { AccountDetailPage } from './account-detail/account-detail.page';
import { AccountsPage } from './account-list/accounts.page';
import { OrderDetailPage } from './order-detail/order-detail.page';

export const routes: Routes = [
  { path: '', component: AccountsPage },
  { path: 'detail', component: AccountDetailPage },
  { path: 'detail/direct-order-detail', component: OrderDetailPage },
];
