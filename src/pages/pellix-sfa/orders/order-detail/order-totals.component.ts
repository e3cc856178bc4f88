import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import { DirectOrderStatus } from '../../../../database/entities/orders/direct-order';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { orderBadge } from '../../../../shared/ui/approval-tone';
import { BadgeComponent } from '../../../../shared/ui/badge.component';
import type { OpenOrder, ShownOrder } from './open-order';

/** What an order comes to: it stays in sight while the products scroll. */
@Component({
  selector: 'app-order-totals',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, DateFormatPipe, MoneyPipe, TranslatePipe],
  template: `@let order = this.order();
    <div>
      <small>{{ 'orderDetail.orderDate' | translate }}</small>
      {{ order.date | dateFormat: 'YYYY-MM-DD' }}
    </div>
    <div>
      <small>{{ 'orderDetail.totalWeight' | translate }}</small>
      {{ opened().weight() | money }}
    </div>
    <div class="value">
      <small>{{ 'orderDetail.totalValue' | translate }}</small>
      @if (opened().totalBeforeDiscounts(); as before) {
        <s>{{ before | money }}</s>
      }
      <strong>{{ opened().total() | money: order.currency_i18n_key }}</strong>
    </div>
    <div>
      <small>{{ 'orderDetail.status' | translate }}</small>
      <app-badge [tone]="badge().tone">{{ badge().text | translate }}</app-badge>
      @if (isCanceled()) {
        {{ 'common.at' | translate }} {{ order.sent_cancellation_at | dateFormat: 'YYYY-MM-DD' }}
      }
    </div>`,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 4px 16px;
      padding: 8px 16px;
      border-bottom: 1px solid var(--line);
      font-size: 0.875rem;
      font-variant-numeric: tabular-nums;
    }
    small {
      display: block;
      color: var(--muted);
      font-size: 0.75rem;
    }
    strong {
      font-size: 1rem;
      font-weight: 650;
    }
    s {
      margin-inline-end: 8px;
      color: var(--muted);
    }
    @media (max-width: 767px) {
      .value {
        display: flex;
        flex: 1 0 100%;
        flex-wrap: wrap;
        align-items: baseline;
        justify-content: flex-end;
        gap: 0 8px;
        order: 1;
      }
      .value > s {
        margin: 0;
      }
      .value > small {
        flex: 1;
      }
    }
  `,
})
export class OrderTotalsComponent {
  readonly opened = input.required<OpenOrder>();
  readonly order = input.required<ShownOrder>();

  protected readonly badge = computed(() => orderBadge(this.order()));
  protected readonly isCanceled = computed(() => {
    const { sent_cancellation_at, approval_status_id, status_id } = this.order();
    return (
      !!sent_cancellation_at &&
      approval_status_id !== ApprovalStatus.REJECTED &&
      status_id === DirectOrderStatus.CANCELLED
    );
  });
}
