import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { AuthService } from '../session/auth.service';

/** The login screen is for those who are not logged in, every other screen for those who are. */
export const authGuard: CanActivateFn = (route) => {
  const user = inject(AuthService).loggedUser();
  const isLogin = route.routeConfig?.path === '';
  if (isLogin) return !user;
  return !!user || inject(Router).createUrlTree(['/']);
};
