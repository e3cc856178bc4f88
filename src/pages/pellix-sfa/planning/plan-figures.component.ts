/*
 * Shows the stored figures of a plan as labelled fields in a card, and writes planned visits
 * against their target as one text, which the list of the team uses as well. Nothing is counted
 * here: the figures follow from the plan input alone, so they are as fresh as the object that is
 * passed in.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { VisitPlan } from '../../../database/entities/visits/visit-plan';
import { CardComponent } from '../../../shared/ui/card.component';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FieldsComponent } from '../../../shared/ui/fields.component';

/** What a plan holds in numbers, by which a manager decides. */
@Component({
  selector: 'app-plan-figures',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent, FieldsComponent],
  template: `<app-card [title]="title()">
    <app-fields>
      @for (figure of figures(); track figure.name) {
        <app-field [label]="'visitPlanReview.' + figure.name" [value]="figure.value" />
      }
    </app-fields>
  </app-card>`,
  host: { '[attr.title]': 'null' },
})
export class PlanFiguresComponent {
  /** Heads the figures. */
  readonly title = input('');
  readonly plan = input.required<VisitPlan>();

  /**
   * Each name is both the end of a translation key and what the template tracks a field by, so
   * names must stay unique and have a text. Values go out as stored, even when missing; only
   * engagement fills in 0, so 18 planned visits without a target read '18 / 0'.
   */
  protected readonly figures = computed(() => {
    const plan = this.plan();
    return [
      { name: 'totalDaysPlanned', value: plan.total_days_planned },
      { name: 'totalVisits', value: plan.number_total_visits },
      { name: 'plannedVsEStrategy', value: engagement(plan) },
      { name: 'totalAccounts', value: plan.number_accounts },
      { name: 'plannedAccounts', value: plan.number_planned_accounts },
      { name: 'fullyPlannedAccounts', value: plan.number_fully_planned_accounts },
      { name: 'prospectAccounts', value: plan.number_prospect_accounts },
      { name: 'plannedProspectVisits', value: plan.number_prospect_visits },
    ];
  });
}

/** Planned visits that count towards the targets of the accounts, and the sum of the targets. */
export const engagement = (plan: VisitPlan): string =>
  `${plan.number_planned_visits ?? 0} / ${plan.number_engagement_strategy_visits ?? 0}`;
