import { computed, inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AppStateService } from '../core/app-state.service';
import { AuthService } from './auth.service';
import type { Permission } from './permission';

/** Who uses the app, what he may do and in which edition. Screens ask here; each answer is followed like a signal. */
@Injectable({ providedIn: 'root' })
export class CurrentUser {
  /** Nobody on the login screen. */
  readonly user = toSignal(inject(AuthService).authenticatedUser$, { initialValue: null });
  /** Missing while the app starts. */
  readonly app = toSignal(inject(AppStateService).appInfo$, { initialValue: null });
  readonly edition = computed(() => this.app()?.name);

  /** Whether he holds all of the permissions. */
  may(...permissions: [Permission, ...Permission[]]): boolean {
    return !!this.user()?.hasPermissions(permissions);
  }

  mayAny(...permissions: [Permission, ...Permission[]]): boolean {
    return !!this.user()?.hasPermissions(permissions, 'OR');
  }
}
