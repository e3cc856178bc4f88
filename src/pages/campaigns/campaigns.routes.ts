/*
 * Maps the path 'detail' to the campaign page, its single route.
 */
import type { Routes } from '@angular/router';
import { CampaignDetailPage } from './campaign-detail/campaign-detail.page';

export const routes: Routes = [{ path: 'detail', component: CampaignDetailPage }];
