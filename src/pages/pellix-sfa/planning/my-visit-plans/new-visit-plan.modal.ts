/*
 * Lets the user choose a free month and, if he wants, an earlier plan as a template, and creates
 * the new plan from both. The choices feed everything: the first free month prefills the form, the
 * fields offer the months and templates, and the template of the modal shows a loading state, an
 * alert or the form depending on them. Saving runs create, which closes the modal when a plan was
 * made and otherwise leaves it open with a warning.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../../core/utility.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { MonthPlanService, monthName } from './month-plan.service';

interface NewPlan {
  month: string;
  usesTemplate: 0 | 1;
  /** Its uuid. */
  template: string | null;
}

/** Begins the plan of a month, empty or with the visits of an earlier one. */
@Component({
  selector: 'app-new-visit-plan',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, ListStateComponent, RecordCardsComponent, TranslatePipe],
  template: `<app-form-modal title="newVisitPlan.label" saveText="newVisitPlan.create" [form]="form" (closed)="close()">
    @if (choices.value()) {
      @if (firstMonth()) {
        <app-record-cards [editor]="form" [cards]="cards" />
      } @else {
        <p role="alert">{{ 'newVisitPlan.message.warning.noFreeMonths' | translate }}</p>
      }
    } @else {
      <app-list-state [state]="choices.state()" (retry)="choices.reload()" />
    }
  </app-form-modal>`,
  styles: `
    p {
      margin: 0;
      padding: 14px 16px;
      border-radius: var(--radius);
      background: var(--bad-soft);
      color: var(--bad);
    }
  `,
})
export class NewVisitPlanModal {
  private readonly plans = inject(MonthPlanService);
  private readonly utility = inject(UtilityService);

  readonly close = closeOwnModal();

  protected readonly choices = liveRead({ read: () => this.plans.choices(), tables: ['visit_plans'] });
  /** As text, so that plans that arrive meanwhile leave what was chosen. */
  protected readonly firstMonth = computed(() => this.choices.value()?.months[0]);
  /**
   * Without a free month the form is read-only and its month an empty string. A template is
   * required only while the flag is set, because its field is hidden otherwise.
   */
  protected readonly form = editedCopy<NewPlan>({
    values: () => ({ month: this.firstMonth() ?? '', usesTemplate: 0, template: null }),
    readonly: () => !this.firstMonth(),
    required: ({ usesTemplate }) => (usesTemplate ? ['template'] : []),
    save: (plan) => this.create(plan),
  });
  protected readonly cards: RecordCard<NewPlan>[] = [
    {
      fields: [
        {
          label: 'visitPlanListTalu.selectPeriod',
          name: 'month',
          choices: () =>
            (this.choices.value()?.months ?? []).map((month) => ({ value: month, text: monthName(month) })),
          wide: true,
        },
        { label: 'newVisitPlan.usePreviousAsTemplate', name: 'usesTemplate', kind: 'flag', wide: true },
        {
          label: 'newVisitPlan.previousVisitPlans',
          name: 'template',
          choices: () => this.templates().map(({ uuid, name }) => ({ value: uuid, text: name ?? '' })),
          shown: ({ usesTemplate }) => !!usesTemplate,
          wide: true,
        },
      ],
    },
  ];

  /**
   * Gives an empty list while the choices are not read yet, so that the field and create can use
   * it at any time.
   */
  private templates() {
    return this.choices.value()?.templates ?? [];
  }

  private async create({ month, usesTemplate, template }: NewPlan): Promise<void> {
    const loading = await this.utility.presentI18nLoadingP('visitPlanningTalu.message.info.creatingVisitPlan');
    try {
      // The flag decides, not the template: one that was chosen before the flag was switched off
      // again is ignored, and the plan begins empty.
      const earlier = usesTemplate ? this.templates().find(({ uuid }) => uuid === template) : undefined;
      // A falsy result means that the month has a plan already. The code then goes on to the
      // warning, and the user can choose another month.
      if (await this.plans.create(month, earlier)) return this.close();
    } finally {
      // Runs after success, refusal and error alike, so the loading indicator never outlives the
      // attempt. An error still reaches the caller and skips the warning below.
      loading.dismiss();
    }
    this.utility.presentI18nToast({
      key: 'newVisitPlan.message.warning.duplicatedVisitPlan',
      parameters: { date: monthName(month) },
      color: 'warning',
    });
  }
}
