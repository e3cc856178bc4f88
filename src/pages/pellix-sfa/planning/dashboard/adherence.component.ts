/*
 * Shows an `Adherence` as a doughnut beside its goal and what was executed. The host drops its
 * `title` attribute because the input has the same name: the browser would otherwise show the bare
 * translation key as a tooltip.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { CardComponent } from '../../../../shared/ui/card.component';
import { DoughnutComponent } from '../../../../shared/ui/doughnut.component';
import { FieldComponent } from '../../../../shared/ui/field.component';
import type { Adherence } from './month-figures';

/** How far visits have come towards their goal. */
@Component({
  selector: 'app-adherence',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, DoughnutComponent, FieldComponent],
  template: `<app-card [title]="title()">
    <div class="adherence">
      <app-doughnut label="visitPlanDashboard.actualMTD" [percent]="figures().percent" [color]="color()" />
      <div>
        <app-field label="visitPlanDashboard.target" [value]="figures().goal" />
        <app-field label="visitPlanDashboard.executed" [value]="figures().executed" />
      </div>
    </div>
  </app-card>`,
  styles: `
    .adherence {
      display: flex;
      gap: 24px;
      align-items: center;

      > div {
        display: grid;
        gap: 16px;
      }
    }
    app-doughnut {
      flex: none;
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class AdherenceComponent {
  /** A translation key. */
  readonly title = input.required<string>();
  /**
   * Comes fully calculated. The percentage can exceed 100 when more was done than planned.
   */
  readonly figures = input.required<Adherence>();
  /**
   * Passed on to the doughnut as it is.
   */
  readonly color = input.required<string>();
}
