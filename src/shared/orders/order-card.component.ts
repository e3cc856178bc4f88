import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { DirectOrder } from '../../database/entities/orders/direct-order';
import { DateFormatPipe } from '../pipes/date-format.pipe';
import { MoneyPipe } from '../pipes/money.pipe';
import { orderBadge } from '../ui/approval-tone';
import { BadgeComponent } from '../ui/badge.component';

/** An order as lists read it, with its account where they name one. */
export type ListedOrder = Pick<
  DirectOrder,
  | 'id'
  | 'external_id'
  | 'price'
  | 'approval_status_id'
  | 'request_approval'
  | 'sent_cancellation_at'
  | 'status_id'
  | 'updated_at'
> & {
  account_name?: string | null;
  account_name2?: string | null;
  /** A translation key. */
  currency_i18n_key?: string | null;
};

/** An order in a list: number, value, date and status. It is the content of a card row; more can stand in the element. */
@Component({
  selector: 'app-order-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, DateFormatPipe, MoneyPipe, TranslatePipe],
  template: `@let order = this.order();
    <div class="line">
      <span class="number">
        {{ 'directOrders.labels.orderNumber' | translate }}: {{ order.id ?? '–' }}
        @if (order.external_id) {
          ({{ order.external_id }})
        }
      </span>
      <app-badge [tone]="badge().tone">{{ badge().text | translate }}</app-badge>
    </div>
    @if (order.account_name || order.account_name2) {
      <strong>{{ order.account_name || order.account_name2 }}</strong>
      @if (order.account_name && order.account_name2) {
        <small>{{ order.account_name2 }}</small>
      }
    }
    <div class="line value">
      <span>
        <small>{{ 'accountDetail.totalOrderValue' | translate }}</small>
        <strong>{{ order.price ?? 0 | money: currency() ?? order.currency_i18n_key }}</strong>
      </span>
      <span class="date">{{ (date() === undefined ? order.updated_at : date()) | dateFormat: 'YYYY-MM-DD' }}</span>
    </div>
    <ng-content />`,
  styles: `
    :host {
      display: block;
      min-width: 0;
      overflow-wrap: anywhere;
      font-variant-numeric: tabular-nums;
    }
    /* A long status stands below the number. */
    .line {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 4px 8px;
      min-height: 24px;
    }
    .value {
      align-items: end;
      margin-top: 8px;
    }
    .number,
    .date {
      color: var(--minor);
      font-size: 0.9375rem;
    }
    strong {
      display: block;
      font-weight: 600;
    }
    small {
      display: block;
      color: var(--muted);
      font-size: 0.8125rem;
    }
  `,
})
export class OrderCardComponent {
  readonly order = input.required<ListedOrder>();
  /** A translation key, where the order does not bring its currency. */
  readonly currency = input<string | null>();
  /** Another date than that of the last change, as a stored time. Null where the order does not have it yet. */
  readonly date = input<string | null>();

  protected readonly badge = computed(() => orderBadge(this.order()));
}
