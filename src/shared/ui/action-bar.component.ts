import { ChangeDetectionStrategy, Component } from '@angular/core';

/**
 * What can be done on a screen, at its bottom:
 * `<app-action-bar slot="footer"><app-action label="…" [icon]="…" (tapped)="…" /></app-action-bar>`.
 */
@Component({
  selector: 'app-action-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<ng-content />`,
  styles: `
    :host {
      display: flex;
      justify-content: center;
    }
  `,
})
export class ActionBarComponent {}
