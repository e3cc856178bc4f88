import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CardComponent } from '../shared/ui/card.component';
import { PageComponent } from '../shared/ui/page.component';

/** Stands in for the screens that the menu already names. */
@Component({
  selector: 'app-not-built',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, PageComponent, TranslatePipe],
  template: `<app-page title="notBuilt.title">
    <app-card>{{ 'notBuilt.message' | translate }}</app-card>
  </app-page>`,
})
export class NotBuiltPage {}
