/*
 * Lets a history work on orders and their lines, two tables joined by `direct_order_uuid`. Reading
 * runs through one service per table, orders first, while sending hands the order's uuid to the
 * cascade. Each creation writes one order and one line with the same mark, so the six starting
 * rows are three such pairs.
 */
import { inject, Injectable } from '@angular/core';
import { DirectOrderCascade } from '../../src/jobs/direct-order-cascade.service';
import { DirectOrderProductService } from '../../src/services/orders/direct-order-product.service';
import { DirectOrderService } from '../../src/services/orders/direct-order.service';
import { localTable } from '../local-rows';
import { record } from '../records';
import type { Subject } from './subject';

const ACCOUNT = 1;

@Injectable({ providedIn: 'root' })
class Orders extends DirectOrderService {
  override readonly limit = 4;

  protected override parents() {
    // Selects from no table, so the result is the single id 1 whatever accounts are stored.
    return { field: 'account_id', ids: `SELECT ${ACCOUNT} AS id` };
  }
}

@Injectable({ providedIn: 'root' })
class Sender {
  private readonly cascade = inject(DirectOrderCascade);

  push(uuid: string): Promise<unknown> {
    return this.cascade.push(uuid, { options: {} });
  }

  unsentUuids(): Promise<string[]> {
    return this.cascade.unsentUuids();
  }
}

const order = (mark: number, uuid: string) =>
  record('direct_orders', { uuid, account_id: ACCOUNT, customer_reference: String(mark) });
/**
 * The mark stays a number here but is text in the order; `partRows` turns both into strings before
 * they are compared.
 */
const line = (mark: number, direct_order_uuid: string) =>
  record('direct_order_products', { direct_order_uuid, quantity: mark });

/** Drafts of orders with their lines. */
export const ORDERS: Subject = {
  parts: [
    { table: 'direct_orders', column: 'customer_reference' },
    { table: 'direct_order_products', column: 'quantity', record: 'direct_order_uuid' },
  ],
  services: [Orders, DirectOrderProductService],
  sender: Sender,
  change: 'PATCH',
  create: async (app, mark) => {
    // Chosen before saving, because the line must name its order.
    const uuid = crypto.randomUUID();
    await localTable(app, 'direct_orders').save([order(mark, uuid)]);
    await localTable(app, 'direct_order_products').save([line(mark, uuid)]);
  },
  createThere: (data, mark) => {
    const { uuid } = data.insert('direct_orders', order(mark, crypto.randomUUID()));
    data.insert('direct_order_products', line(mark, uuid));
  },
};
