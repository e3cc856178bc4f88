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
      // Whoever goes back and then stays finds the history as it was. A tab knows the record that its address names.
      withRouterConfig({ canceledNavigationResolution: 'computed', paramsInheritanceStrategy: 'always' }),
    ),
  ],
};
