import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { DirectOrder } from '../../database/entities/orders/direct-order';
import { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import { LocalTable } from '../../database/local-table';
import { promoProgress, readPromo, SHARING_PROMO, type Promo, type PromoProgress } from './promo-progress';

/** The tables that the progress of a promotion is read from. */
export const PROMO_TABLES = [
  'campaigns',
  'campaign_benefits',
  'direct_order_products',
  'direct_orders',
  'products',
  'sales_promo_contract_orders',
];

/** Reads how far orders have come in their promotion, and whether one with benefits has to wait for the others. */
@Injectable({ providedIn: 'root' })
export class StackProgressBarService {
  private readonly database = inject(DatabaseService);

  /**
   * The promotion by which `promoProgress` counts; null when it is not here. Once it was deleted, it asks nothing more of
   * an order that is open, and gives it nothing: then it is null as well.
   */
  async readPromo(campaignId: number | null | undefined, { isOpen = false } = {}): Promise<Promo | null> {
    const promo = await readPromo(this.database, campaignId);
    return isOpen && promo?.campaign.deleted_at ? null : promo;
  }

  /** The progress of an open order, together with the other orders of its contract. */
  async ofOrder({ uuid, campaign_id }: Pick<DirectOrder, 'uuid' | 'campaign_id'>): Promise<PromoProgress> {
    return promoProgress(await this.readPromo(campaign_id, { isOpen: true }), await this.linesSharing(uuid));
  }

  /** The live lines of an order and of the other orders of its contract. */
  async linesSharing(orderUuid: string): Promise<DirectOrderProduct[]> {
    const orders = `SELECT t.uuid FROM direct_orders AS t WHERE t.deleted_at IS NULL AND ${SHARING_PROMO}`;
    return this.lines(orders, orderUuid);
  }

  /** The live lines of all orders of a contract. */
  async linesUnder(contractUuid: string): Promise<DirectOrderProduct[]> {
    const orders =
      'SELECT o.uuid FROM direct_orders AS o JOIN sales_promo_contract_orders AS link ON link.order_uuid = o.uuid ' +
      'WHERE link.contract_uuid = ? AND link.deleted_at IS NULL AND o.deleted_at IS NULL';
    return this.lines(orders, contractUuid);
  }

  /** Whether an order with benefits has to wait: it is submitted last, when all others of its contract are approved. */
  async isHeldBack(orderUuid: string): Promise<boolean> {
    const orders = await new LocalTable(this.database, DirectOrder, 't').find({
      sql:
        `t.deleted_at IS NULL AND t.uuid <> ?1 AND t.approval_status_id IS NOT ${ApprovalStatus.APPROVED} ` +
        `AND ${SHARING_PROMO} AND EXISTS (SELECT 1 FROM direct_order_products AS line ` +
        'WHERE line.direct_order_uuid = ?1 AND line.deleted_at IS NULL AND line.is_benefit = 1)',
      values: [orderUuid],
    });
    return orders.length > 0;
  }

  private lines(orders: string, key: string): Promise<DirectOrderProduct[]> {
    const sql = `t.deleted_at IS NULL AND t.direct_order_uuid IN (${orders})`;
    return new LocalTable(this.database, DirectOrderProduct, 't').find({ sql, values: [key] });
  }
}
