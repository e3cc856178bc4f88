import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PageComponent } from '../../shared/ui/page.component';

/** Shown by the addresses of both sales modules when nothing stands behind them. */
@Component({
  selector: 'page-surveys',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PageComponent],
  template: `<app-page titleText="surveys" />`,
})
export class SurveysPage {}
