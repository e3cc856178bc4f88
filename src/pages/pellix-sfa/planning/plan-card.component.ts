import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { VisitPlan } from '../../../database/entities/visits/visit-plan';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { planBadge } from '../../../shared/ui/approval-tone';
import { BadgeComponent } from '../../../shared/ui/badge.component';

/** A plan in a list, with its state and the day of its last change. What else is told of it stands in the element. */
@Component({
  selector: 'app-plan-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, DateFormatPipe, TranslatePipe],
  template: `<div class="head">
      <strong>{{ name() }}</strong>
      @if (badge(); as badge) {
        <app-badge [tone]="badge.tone">{{ badge.text | translate }}</app-badge>
      }
    </div>
    <ng-content />
    <small>{{ plan().updated_at | dateFormat: 'YYYY-MM-DD' }}</small>`,
  styles: `
    :host {
      display: grid;
      gap: 2px;
    }
    .head {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 4px 12px;
    }
  `,
})
export class PlanCardComponent {
  readonly plan = input.required<VisitPlan>();
  /** What the user knows it by. */
  readonly name = input.required<string | null | undefined>();

  protected readonly badge = computed(() => planBadge(this.plan()));
}
