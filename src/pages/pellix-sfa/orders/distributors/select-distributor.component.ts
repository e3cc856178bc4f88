import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { AccountService } from '../../../../services/accounts/account.service';
import { DistributorService } from '../../../../services/orders/distributor.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { OrderChangesService } from '../order-changes.service';
import { canChange } from '../order-detail/can-change';
import { DistributorSelectorModal } from './distributor-selector.modal';

/** The field with the distributor of an order, who can be changed as long as the order is open. */
@Component({
  selector: 'app-select-distributor',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, TranslatePipe],
  template: `<app-field label="orderDetail.distributor.label" [value]="name() || ('common.na' | translate)">
    @if (canChange()) {
      <button type="button" [class.none]="!name()" [disabled]="choosing.running()" (click)="choosing.start()">
        {{ name() || ('common.na' | translate) }}
      </button>
    }
  </app-field>`,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    .none {
      color: var(--bad) !important;
    }
  `,
})
export class SelectDistributorComponent {
  private readonly accounts = inject(AccountService);
  private readonly changes = inject(OrderChangesService);
  private readonly distributors = inject(DistributorService);
  private readonly pickers = inject(PickerService);

  readonly order =
    input.required<Pick<DirectOrder, 'uuid' | 'approval_status_id' | 'request_approval' | 'distributor_id'>>();

  private readonly distributorId = computed(() => this.order().distributor_id);
  private readonly distributor = liveRead({
    read: async () => {
      const id = this.distributorId();
      return id ? this.accounts.findOneLocalP({ id }) : null;
    },
    tables: ['accounts'],
  });

  protected readonly name = computed(() => this.distributor.value()?.name);
  protected readonly canChange = canChange(() => this.order());
  protected readonly choosing = singleAction(async () => {
    const chosen = await this.pickers.open(DistributorSelectorModal);
    if (!chosen?.id) return;
    const isSaved = await this.changes.save(this.order().uuid, { order: { distributor_id: chosen.id } });
    if (isSaved) await this.distributors.rememberChoice(chosen.id);
  }, 'direct-order');
}
