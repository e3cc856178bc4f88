import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Competitor } from '../../../database/entities/opportunities/competitor';
import { editedCopy } from '../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../shared/pages/record-field';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';

interface Reason {
  close_reason_id?: number;
  close_reason_value?: string;
  lost_to_competitor_id?: number;
}

/** What closes an opportunity: the columns of it that tell why. */
export interface CloseReason {
  close_reason_id: number;
  close_reason: string;
  lost_to_competitor_id?: number;
}

/** Asks why an opportunity was won or lost. */
@Component({
  selector: 'page-close-account-opportunity-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal
    title="opportunities.closeReason"
    closeText="buttons.cancel"
    saveText="opportunities.closeOpportunity"
    [form]="form"
    (closed)="close()"
  >
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class CloseOpportunityModal {
  /** Whom it may be lost to; without them it was won. */
  readonly competitors = input<Competitor[]>();
  readonly close = closeOwnModal<CloseReason>();

  protected readonly form = editedCopy<Reason>({
    values: () => ({}),
    required: ['close_reason_id'],
    incomplete: 'opportunities.message.info.closeOpportunity.fail',
    save: ({ close_reason_id, close_reason_value, lost_to_competitor_id }) =>
      this.close({
        close_reason_id: close_reason_id!,
        close_reason: close_reason_value!,
        ...(lost_to_competitor_id && { lost_to_competitor_id }),
      }),
  });
  protected readonly cards: RecordCard<Reason>[] = [
    {
      fields: [
        {
          label: 'opportunities.form.closeReason',
          name: 'close_reason_value',
          list: 'SelectionOpportunityCloseReason',
          wide: true,
        },
        {
          label: 'opportunities.form.lostToCompetitor',
          name: 'lost_to_competitor_id',
          choices: () => (this.competitors() ?? []).map(({ id, name }) => ({ value: id, text: name })),
          shown: () => !!this.competitors(),
          locked: () => !this.competitors()?.length,
          wide: true,
        },
      ],
    },
  ];
}
