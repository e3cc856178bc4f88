/*
 * Maps the paths of the store area to their pages; the `:uuid` parameter bears the name of the
 * detail page's required input.
 */
import type { Routes } from '@angular/router';
import { StoreDetailPage } from './store-detail/store-detail.page';
import { StoreListPage } from './store-list/store-list.page';
import { UserDetailPage } from './user-detail/user-detail.page';

export const routes: Routes = [
  { path: 'store-list', component: StoreListPage },
  { path: 'store-list/store-detail/:uuid', component: StoreDetailPage },
  { path: 'user-detail', component: UserDetailPage },
];
