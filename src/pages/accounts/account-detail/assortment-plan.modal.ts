/*
 * Shows one form for both a new and a stored assortment plan. On start the modal looks at its
 * inputs and either loads the plan by uuid or creates a record for the account; from then on the
 * cards work on the editor's record. A successful save closes the modal with the plan, while
 * closing the form passes nothing back.
 */
import { ChangeDetectionStrategy, Component, inject, input, type OnInit } from '@angular/core';
import { DateTimeHelper } from '../../../core/date-time-helper';
import type { AssortmentPlan } from '../../../database/entities/accounts/assortment-plan';
import { ASSORTMENT_PLAN_RELATIONS, AssortmentPlanService } from '../../../services/accounts/assortment-plan.service';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import type { RecordCard } from '../../../shared/pages/record-field';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import { UnitTypeSelectListModal } from './unit-type-select-list.modal';

/**
 * The years on offer run from 2017 (place 0) to 2039 (place 22), both included.
 */
const YEARS = Array.from({ length: 23 }, (_, place) => 2017 + place).map((year) => ({
  value: year,
  text: String(year),
}));

/** Plans what an account buys in a month, or changes such a plan, and gives it back once it is saved. */
@Component({
  selector: 'page-assortment-plan-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="assortmentPlans.create" [form]="editor" (closed)="close()">
    <app-record-cards [editor]="editor" [cards]="cards" />
  </app-form-modal>`,
})
export class AssortmentPlanModal implements OnInit {
  /** For a new plan: the account's id on the back end. */
  readonly accountId = input<number | null>();
  /** The uuid of a stored plan. */
  readonly plan = input<string>();
  readonly close = closeOwnModal<AssortmentPlan>();

  /**
   * What is required is unit_type_id, not the name shown in the card: the product segment field
   * displays unit_type_name but names the id as its column.
   */
  protected readonly editor = recordEditor({
    service: inject(AssortmentPlanService),
    alwaysEdited: true,
    relations: ASSORTMENT_PLAN_RELATIONS,
    required: ['unit_type_id'],
    messages: { incomplete: 'assortmentPlans.message.info.validate' },
    // The arrow function looks up `close` only when a save has succeeded.
    saved: (plan) => this.close(plan),
  });
  protected readonly cards: RecordCard<AssortmentPlan>[] = [
    {
      fields: [
        {
          label: 'assortmentPlans.form.productSegment',
          name: 'unit_type_name',
          column: 'unit_type_id',
          pick: (pickers) => pickers.open(UnitTypeSelectListModal),
        },
        { label: 'assortmentPlans.form.totalVolume', name: 'total_volume', kind: 'number' },
        { label: 'assortmentPlans.form.totalValue', name: 'total_value', kind: 'number' },
        {
          label: 'assortmentPlans.form.year',
          name: 'year',
          choices: () => YEARS,
          // A missing year gives an empty text; String alone would show 'null' or 'undefined'.
          text: ({ year }) => String(year ?? ''),
        },
        { label: 'assortmentPlans.form.month', name: 'month_value', list: 'SelectionMonths' },
      ],
    },
  ];

  /**
   * The inputs have no values yet while the fields are initialised, so the choice between the two
   * cases waits until here. A uuid wins if both inputs are given.
   */
  async ngOnInit(): Promise<void> {
    const uuid = this.plan();
    if (uuid) {
      await this.editor.load(uuid);
      // Comes after the awaited load, so that editing starts on the stored plan and not before it
      // is there.
      this.editor.edit();
    } else {
      // A new plan starts with the current local year filled in; the month is left open.
      this.editor.create({ account_id: this.accountId(), year: DateTimeHelper.localYear() });
    }
  }
}
