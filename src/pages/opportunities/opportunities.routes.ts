import type { Routes } from '@angular/router';
import { OpportunityDetailPage } from './opportunity-detail/opportunity-detail.page';
import { OpportunitiesPage } from './opportunity-list/opportunities.page';

export const routes: Routes = [
  { path: '', component: OpportunitiesPage },
  { path: 'detail', component: OpportunityDetailPage },
];
