import { computed, Directive, effect, inject, input, TemplateRef, untracked, ViewContainerRef } from '@angular/core';
import { CurrentUser } from './current-user';
import { isPermitted, type PermissionOperator } from './permission-rules';

/**
 * Shows a piece of a screen only to users who may see it:
 * `*hasPermission="[permissions.READ_TASKS]; op: 'OR'; hideForCountry: 'NL'; hideForRole: ['NL_DEFAULT']"`.
 */
@Directive({ selector: '[hasPermission]' })
export class HasPermissionDirective {
  readonly hasPermission = input<string[]>([]);
  readonly hasPermissionOp = input<PermissionOperator>('AND');
  readonly hasPermissionHideForCountry = input<string | string[]>([]);
  readonly hasPermissionHideForRole = input<string | string[]>([]);

  private readonly user = inject(CurrentUser).user;
  private readonly permitted = computed(() =>
    isPermitted(this.user(), {
      permissions: this.hasPermission(),
      operator: this.hasPermissionOp(),
      hideForCountry: this.hasPermissionHideForCountry(),
      hideForRole: this.hasPermissionHideForRole(),
    }),
  );

  constructor() {
    const container = inject(ViewContainerRef);
    const template = inject<TemplateRef<unknown>>(TemplateRef);
    // Runs only when the answer changes, so the content never stands twice and keeps its state.
    effect(() => {
      const permitted = this.permitted();
      untracked(() => (permitted ? container.createEmbeddedView(template) : container.clear()));
    });
  }
}
