import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ListStateComponent } from './list-state.component';
import { PageComponent } from './page.component';

/** Stands in for the screens that the menu already names. */
@Component({
  selector: 'app-not-built',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListStateComponent, PageComponent],
  template: `<app-page title="notBuilt.title">
    <app-list-state state="empty" text="notBuilt.message" />
  </app-page>`,
})
export class NotBuiltPage {}
