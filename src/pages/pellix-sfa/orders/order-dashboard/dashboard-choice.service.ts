import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { CurrentUser } from '../../../../session/current-user';
import type { DashboardUsers } from '../../../../shared/users/dashboard-filter.modal';

/** What the dashboard of orders shows when its user comes back to it. */
@Injectable({ providedIn: 'root' })
export class DashboardChoice {
  private readonly me = inject(CurrentUser).user;

  readonly period = signal<'mtd' | 'daily'>('mtd');
  /** Whoever logs in next begins with his own. */
  readonly users = linkedSignal<number | null | undefined, DashboardUsers | null>({
    source: computed(() => this.me()?.id),
    computation: () => null,
  });
}
