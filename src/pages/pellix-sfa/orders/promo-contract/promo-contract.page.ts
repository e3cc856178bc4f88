/*
 * Shows a contract for a promotion with its progress and the orders linked to it. All of it comes
 * from one live read: first the contract, then its promotion, lines and links, then the orders
 * that the links name. They arrive as one value, so progress, orders and badges stem from the same
 * reading. The button for a new order is there only once a contract has been read.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { cartOutline } from 'ionicons/icons';
import type { SalesPromoContract } from '../../../../database/entities/orders/sales-promo-contract';
import { joinById, NOT_DELETED, type JoinRelation } from '../../../../database/where-query';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { promoProgress } from '../../../../services/orders/promo-progress';
import { SalesPromoContractOrderService } from '../../../../services/orders/sales-promo-contract-order.service';
import { SalesPromoContractService } from '../../../../services/orders/sales-promo-contract.service';
import { PROMO_TABLES, StackProgressBarService } from '../../../../services/orders/stack-progress-bar.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { NewOrderService } from '../../../../shared/orders/new-order.service';
import { OrderCardComponent, type ListedOrder } from '../../../../shared/orders/order-card.component';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { BadgeComponent } from '../../../../shared/ui/badge.component';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PromoProgressComponent } from '../promotion/promo-progress.component';

/**
 * Serves both the contract and its orders, as each has an account. The currency is found through
 * that account, which therefore has to come first.
 */
const RELATIONS: JoinRelation[] = [
  ...joinById('accounts', ['account']),
  { table: 'std_list_items', alias: 'currency', property: 'id', joinProperty: 'account.currency_id' },
];

/**
 * Adds what the joins bring from the campaign and the currency. Both may be missing, and the
 * template falls back to an empty title for the name.
 */
type ShownContract = SalesPromoContract & { campaign_name?: string | null; currency_i18n_key?: string | null };

/** What was ordered under a contract for a promotion, and how far all of it has come. */
@Component({
  selector: 'sales-promo-contract-info',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    BadgeComponent,
    CardComponent,
    ListStateComponent,
    OrderCardComponent,
    PageComponent,
    PromoProgressComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-page title="visitPlanningTalu.salesPromoContracts.header">
    @if (shown.value(); as shown) {
      <app-card [title]="shown.contract.campaign_name ?? ''">
        <app-promo-progress
          [promo]="shown.promo"
          [progress]="shown.progress"
          [currency]="shown.contract.currency_i18n_key"
        />
      </app-card>
      @if (shown.orders.length) {
        <app-rows cards>
          @for (order of shown.orders; track order.uuid) {
            <app-row (tapped)="open(order.uuid)">
              <app-order-card [order]="order">
                @if (shown.withBenefits.has(order.uuid)) {
                  <app-badge tone="good">
                    {{ 'visitPlanningTalu.salesPromoContracts.hasBenefitProducts' | translate }}
                  </app-badge>
                }
              </app-order-card>
            </app-row>
          }
        </app-rows>
      } @else {
        <app-list-state state="empty" text="directOrders.messages.noDirectOrders" />
      }
    } @else {
      <app-list-state [state]="shown.state()" text="records.missing" (retry)="shown.reload()" />
    }
    @if (shown.value()) {
      <app-action-bar slot="footer">
        <app-action
          label="orderList.createOrder"
          [icon]="cart"
          [disabled]="newOrder.running()"
          (tapped)="newOrder.start()"
        />
      </app-action-bar>
    }
  </app-page>`,
  styles: `
    app-order-card app-badge {
      margin-top: 8px;
    }
  `,
})
export class PromoContractPage {
  private readonly contracts = inject(SalesPromoContractService);
  private readonly links = inject(SalesPromoContractOrderService);
  private readonly newOrders = inject(NewOrderService);
  private readonly orders = inject(DirectOrderService);
  private readonly promos = inject(StackProgressBarService);
  private readonly router = inject(Router);

  /** From the address. */
  readonly uuid = input.required<string>();

  protected readonly cart = cartOutline;
  /**
   * The uuid is taken inside the function because a required input has no value yet while the
   * fields are set up. The accounts are among the tables since the cards and the currency depend
   * on them.
   */
  protected readonly shown = liveRead({
    read: () => this.read(this.uuid()),
    tables: [...PROMO_TABLES, 'sales_promo_contracts', 'accounts'],
  });

  protected readonly newOrder = singleAction(async () => {
    // The ! holds because the template offers the button only while there is a value to show.
    const { account_id: accountId, campaign_id: campaignId } = this.shown.value()!.contract;
    // The contract already knows its account, so no account picker is needed here, unlike in the
    // list of orders. Campaign and contract go along to place the new order under both.
    await this.newOrders.start({ accountId, campaignId, contractUuid: this.uuid() });
  }, 'sales-promo');

  protected open(uuid: string): void {
    void this.router.navigate(['/sfa-talu/order-detail', uuid]);
  }

  /**
   * Gives null if the contract is not on this device or is deleted, and the template then shows
   * its list state in place of the card.
   */
  private async read(uuid: string) {
    // The campaign is joined for the contract alone, whose card has its name as the title; the
    // orders do without it.
    const relations = [...RELATIONS, ...joinById('campaigns', ['campaign'])];
    const contract: ShownContract | null = await this.contracts.findOneLocalP({ uuid, deleted_at: null }, relations);
    if (!contract) return null;
    // These three need nothing from each other, so they run side by side. If one of them fails,
    // the whole read fails and no half-filled page is shown. The orders have to wait, as their
    // query is built from the links.
    const [promo, lines, links] = await Promise.all([
      this.promos.readPromo(contract.campaign_id),
      this.promos.linesUnder(uuid),
      this.links.findLocalP({ contract_uuid: uuid, deleted_at: null }),
    ]);
    // An order belongs to the contract through a link row, so the links are turned into a list of
    // order uuids to search for.
    const linked = { property: 'uuid', operator: 'in', value: links.map(({ order_uuid }) => order_uuid) };
    // Deleted orders are left out even where their link is still there, so there can be fewer
    // orders than links.
    const orders: (ListedOrder & { uuid: string })[] = await this.orders.findLocalWhereP(
      { condition: 'AND', rules: [NOT_DELETED, linked], orderBy: { sort: 'created_at' } },
      RELATIONS,
    );
    // The orders of these lines end up in a Set, so an order with several benefits counts once and
    // the template can ask for each card with has. Benefit lines of the orders a, a and b give a
    // and b.
    const benefits = lines.filter((line) => line.is_benefit);
    return {
      contract,
      promo,
      orders,
      progress: promoProgress(promo, lines),
      withBenefits: new Set(benefits.map((line) => line.direct_order_uuid)),
    };
  }
}
