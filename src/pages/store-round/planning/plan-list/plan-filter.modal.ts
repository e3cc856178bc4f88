/*
 * Edits a copy of the plan filter and closes with it when it is saved. The caller's filter is only
 * read, so dismissing the modal gives no value and changes nothing.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { approvalTone } from '../../../../shared/ui/approval-tone';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { NO_FILTER, type PlanFilter } from './plan-filter';

const { DRAFT, IN_APPROVAL, APPROVED, REJECTED } = VisitPlanStatus;
/**
 * Both the order of the choices and their number come from this list; the texts are those of
 * approvalTone, so a status added here needs one there.
 */
const STATUSES = [DRAFT, IN_APPROVAL, APPROVED, REJECTED].map((value) => ({ value, text: approvalTone(value)!.text }));

/** Narrows the plans by their status and their end. */
@Component({
  selector: 'modal-plan-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="common.filterBy" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class PlanFilterModal {
  readonly filter = input.required<PlanFilter>();
  readonly close = closeOwnModal<PlanFilter>();

  protected readonly form = editedCopy<PlanFilter>({
    values: () => this.filter(),
    // What the form falls back to when it is emptied, as opposed to the filter it was opened with.
    empty: () => NO_FILTER,
    save: (filter) => this.close(filter),
  });
  protected readonly cards: RecordCard<PlanFilter>[] = [
    {
      fields: [
        { label: 'common.status', name: 'statuses', choices: () => STATUSES, several: true, wide: true },
        {
          label: 'visitPlanning.endsAfter',
          name: 'endsAfter',
          kind: 'day',
          clearable: true,
          // The two dates limit each other, so the span cannot be turned round: with an end before
          // 2024-06-30, this one goes up to 06-30. An unset date sets no limit.
          between: ({ endsBefore }) => ({ max: endsBefore }),
        },
        {
          label: 'visitPlanning.endsBefore',
          name: 'endsBefore',
          kind: 'day',
          clearable: true,
          between: ({ endsAfter }) => ({ min: endsAfter }),
        },
      ],
    },
  ];
}
