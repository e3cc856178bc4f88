import type { Routes } from '@angular/router';
import { ActivitiesPage } from './calendar/activities.page';

export const routes: Routes = [{ path: '', component: ActivitiesPage }];
