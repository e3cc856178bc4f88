import type { Routes } from '@angular/router';
import { RetailStandardPage } from './retail-standard/retail-standard.page';

export const routes: Routes = [{ path: 'retail-standard', component: RetailStandardPage }];
