import { provideHttpClient } from '@angular/common/http';
import {
  ErrorHandler,
  provideBrowserGlobalErrorListeners,
  provideZonelessChangeDetection,
  type ApplicationConfig,
} from '@angular/core';
import {
  provideRouter,
  RouteReuseStrategy,
  withComponentInputBinding,
  withDisabledInitialNavigation,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';
import { translationProviders } from '../core/translation.providers';
import { AppErrorHandler } from './app-error-handler';
import { routes } from './app.routes';
import { PreloadLater } from './preload-later';

export const appConfig: ApplicationConfig = {
  providers: [
    provideZonelessChangeDetection(),
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: AppErrorHandler },
    provideHttpClient(),
    translationProviders(),
    // Without useSetInputAPI a modal overwrites the signal inputs of its component.
    provideIonicAngular({ mode: 'ios', useSetInputAPI: true }),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideRouter(
      routes,
      withComponentInputBinding(),
      // The start-up makes the first navigation, once it knows the user and the database is open.
      withDisabledInitialNavigation(),
      withPreloading(PreloadLater),
      // `computed`: the browser's history stays as it was when the user goes back, is asked and stays.
      // `always`: the tabs of a record get the parameters of its own route.
      withRouterConfig({ canceledNavigationResolution: 'computed', paramsInheritanceStrategy: 'always' }),
    ),
  ],
};
