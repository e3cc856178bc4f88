import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';

export type Remarks = Pick<DirectOrder, 'logistics_notes' | 'customer_support_notes'>;

/** What the delivery and the service desk are to know about an order. */
@Component({
  selector: 'app-remarks',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="orderDetail.remarksData.label" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class RemarksModal {
  readonly orderUuid = input.required<string>();
  readonly remarks = input.required<Remarks>();
  readonly editable = input(true);
  readonly close = closeOwnModal<Remarks>();

  protected readonly form = editedCopy({
    values: () => this.remarks(),
    keptFor: () => this.orderUuid(),
    readonly: () => !this.editable(),
    save: (remarks) => this.close(remarks),
  });
  protected readonly cards: RecordCard<Remarks>[] = [
    {
      fields: [
        { label: 'orderDetail.deliveryRemarks', name: 'logistics_notes', kind: 'long' },
        { label: 'orderDetail.servicedeskRemarks', name: 'customer_support_notes', kind: 'long' },
      ],
    },
  ];
}
