import type { Routes } from '@angular/router';
import { AccountDetailPage } from './account-detail/account-detail.page';
import { AccountsPage } from './account-list/accounts.page';

export const routes: Routes = [
  { path: '', component: AccountsPage },
  { path: 'detail', component: AccountDetailPage },
];
