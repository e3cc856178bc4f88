/*
 * Routes the project list and the detail page, whose uuid parameter names the project.
 */
import type { Routes } from '@angular/router';
import { ProjectDetailPage } from './project-detail/project-detail.page';
import { ProjectsPage } from './project-list/projects.page';

export const routes: Routes = [
  { path: '', component: ProjectsPage },
  { path: 'detail/:uuid', component: ProjectDetailPage },
];
