/*
 * Maps the addresses of the app to screens whose code is loaded on demand. Angular takes the first
 * route that matches, so the order of the list counts, and the catch-all has to stay last. Two
 * checks stand before a screen: mayLeave, on the wrapper around all routes, asks whether the open
 * screen may be left, and then authGuard, on each route with an address of its own, asks whether
 * the user may see the new one.
 */
import { inject, Injector } from '@angular/core';
import { Router, type CanActivateChildFn, type Route, type Routes } from '@angular/router';
import { authGuard } from './auth.guard';

/**
 * The start screen of both `sfa` and `sfa-talu`.
 */
const surveys = () => import('../pages/surveys/surveys.page').then((file) => file.SurveysPage);

/**
 * Three routes share this screen but name its first parameter differently: `id` below `sfa-talu`,
 * `uuid` below `surveys`.
 */
const surveyAnswer = () =>
  import('../pages/surveys/survey-answer/survey-answer.page').then((file) => file.SurveyAnswerPage);

/** One of the areas that share the beginning of their addresses. */
const area = (load: () => Promise<{ routes: Routes }>): Route => ({
  path: '',
  // An empty path uses up no part of the address, so Angular tries the areas one after another and
  // has to load each one to look into it. An address of the last area thus loads those before it,
  // too, and of two areas with the same path the earlier one wins.
  loadChildren: () => load().then((file) => file.routes),
});

/**
 * authGuard takes a route whose own path is empty for the login screen. It therefore stands on
 * `sfa` and not on the empty routes and areas below, where it would turn away users who are logged
 * in.
 */
const screens: Routes = [
  {
    path: '',
    pathMatch: 'full',
    canActivate: [authGuard],
    loadComponent: () => import('../pages/login/login.page').then((file) => file.LoginPage),
  },
  {
    path: 'dashboard',
    canActivate: [authGuard],
    // Unknown addresses end here as well. Without a user, authGuard then leads on to the login
    // screen.
    loadComponent: () => import('../pages/dashboard/dashboard.page').then((file) => file.DashboardPage),
  },
  {
    path: 'settings',
    canActivate: [authGuard],
    loadComponent: () => import('../pages/settings/settings.page').then((file) => file.SettingsPage),
  },
  {
    path: 'log',
    canActivate: [authGuard],
    loadComponent: () => import('../pages/log/log.page').then((file) => file.LogPage),
  },
  {
    path: 'accounts',
    canActivate: [authGuard],
    // The guard covers the screens below, too. By default Angular does not ask it again while the
    // user moves between them, as this route stays active.
    loadChildren: () => import('../pages/accounts/accounts.routes').then((file) => file.routes),
  },
  {
    path: 'contacts',
    canActivate: [authGuard],
    loadChildren: () => import('../pages/contacts/contacts.routes').then((file) => file.routes),
  },
  {
    path: 'opportunities',
    canActivate: [authGuard],
    loadChildren: () => import('../pages/opportunities/opportunities.routes').then((file) => file.routes),
  },
  {
    path: 'projects',
    canActivate: [authGuard],
    loadChildren: () => import('../pages/projects/projects.routes').then((file) => file.routes),
  },
  {
    path: 'tasks-detail',
    canActivate: [authGuard],
    loadComponent: () => import('../pages/tasks/task-detail/task-detail.page').then((file) => file.TaskDetailPage),
  },
  {
    path: 'case-detail',
    canActivate: [authGuard],
    loadComponent: () => import('../pages/cases/case-detail/case-detail.page').then((file) => file.CaseDetailPage),
  },
  {
    path: 'activities',
    canActivate: [authGuard],
    loadChildren: () => import('../pages/activities/activities.routes').then((file) => file.routes),
  },
  {
    path: 'specifications',
    canActivate: [authGuard],
    loadChildren: () => import('../pages/specifications/specifications.routes').then((file) => file.routes),
  },
  {
    path: 'campaigns',
    canActivate: [authGuard],
    loadChildren: () => import('../pages/campaigns/campaigns.routes').then((file) => file.routes),
  },
  {
    path: 'sfa',
    canActivate: [authGuard],
    children: [
      { path: '', pathMatch: 'full', loadComponent: surveys },
      area(() => import('../pages/store-round/documents/documents.routes')),
      area(() => import('../pages/store-round/execution/execution.routes')),
      area(() => import('../pages/store-round/planning/planning.routes')),
      area(() => import('../pages/store-round/stores/stores.routes')),
    ],
  },
  {
    path: 'sfa-talu',
    canActivate: [authGuard],
    children: [
      { path: '', pathMatch: 'full', loadComponent: surveys },
      { path: 'visit-detail/survey-questions/:id/:respondableId/:campaignId', loadComponent: surveyAnswer },
      area(() => import('../pages/pellix-sfa/accounts/accounts.routes')),
      area(() => import('../pages/pellix-sfa/orders/orders.routes')),
      area(() => import('../pages/pellix-sfa/planning/planning.routes')),
      area(() => import('../pages/pellix-sfa/visits/visits.routes')),
      area(() => import('../pages/pellix-sfa/workday/workday.routes')),
    ],
  },
  {
    path: 'surveys',
    canActivate: [authGuard],
    children: [
      { path: 'survey-questions/:uuid/:respondableId/Visit', loadComponent: surveyAnswer },
      // Links made by earlier versions end with a text.
      { path: 'survey-questions/:uuid/:respondableId/Visit/:from', loadComponent: surveyAnswer },
    ],
  },
  { path: '**', redirectTo: 'dashboard' },
];

/** Whether the open screen may be left. Before the first one there is none, so that does not wait for this code. */
const mayLeave: CanActivateChildFn = async () => {
  // inject() works only until the first await. What is loaded later has to come from this
  // injector.
  const injector = inject(Injector);
  const router = inject(Router);
  if (!router.navigated) return true;
  const isBack = router.currentNavigation()?.trigger === 'popstate';
  const [{ LeaveScreenService }, { MenuController }, { closeMenu }] = await Promise.all([
    import('../shared/pages/leave-screen.service'),
    import('@ionic/angular/menu-controller'),
    import('./close-menu'),
  ]);
  // Whoever goes back with the menu open wants it closed.
  if (isBack && (await closeMenu(injector.get(MenuController)))) return false;
  // Reached only if no menu had to be closed. With the menu open, the first step back closes it
  // and keeps the screen without asking, and the second one gets here.
  return injector.get(LeaveScreenService).isAllowed();
};

/**
 * The wrapper stays active from the first screen on, so a canActivate here would run just once.
 * canActivateChild runs again whenever a route below it is activated.
 */
export const routes: Routes = [{ path: '', canActivateChild: [mayLeave], children: screens }];
