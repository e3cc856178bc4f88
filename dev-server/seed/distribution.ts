import type { NewRow } from './accounts';
import type { Catalogue } from './catalogue';
import type { NewRows } from './new-rows';
import { benefitOrder } from './orders';

const UNIT_TYPES = ['Wall paint', 'Wood care', 'Enamel', 'Primer', 'Tools'];

export const unitTypes = (rows: NewRows): NewRow[] =>
  UNIT_TYPES.map((name, place) => rows.add('unit_types', { name, value: place + 1, visible_for_ids: [1, 2] }));

/** The distributors that users may order through, with what they have in stock. */
export function distributors(rows: NewRows, { products }: Catalogue, accounts: NewRow[], users: number[]): void {
  for (const { id: account_id } of accounts) {
    for (const user_id of users) rows.add('user_distributors', { user_id, account_id });
    // The first is sold out, and of the last nobody knows.
    for (const [place, { id: product_id }] of products.slice(0, -1).entries()) {
      rows.add('distributor_stocks', { account_id, product_id, quantity: place && rows.random.between(1, 400) });
    }
  }
}

/** What the accounts are planned to buy, from last month to two months ahead. */
export function assortmentPlans(rows: NewRows, units: NewRow[], accounts: NewRow[], rate: number): void {
  for (const [place, { id: account_id, owner_id }] of accounts.entries()) {
    for (const ahead of [-1, 0, 1, 2]) {
      const { start } = rows.time.month(ahead);
      const volume = rows.random.between(2, 40) * 10;
      rows.add('assortment_plans', {
        owner_id,
        account_id,
        unit_type_id: units[place % units.length].id,
        month: 3500000 + Number(start.slice(5, 7)),
        year: Number(start.slice(0, 4)),
        total_volume: volume,
        total_value: Math.round(volume * 8 * rate),
      });
    }
  }
}

/** Contracts under two promotions: one open, one complete. The second has an order for its benefits as well. */
export function contracts(rows: NewRows, market: Catalogue, promotions: NewRow[], orders: NewRow[]): void {
  for (const [place, campaign] of promotions.slice(0, 2).entries()) {
    const order = orders[place * 4 + 1];
    order['campaign_id'] = campaign.id;
    const { owner_id, account_id } = order;
    const contract = rows.add('sales_promo_contracts', {
      owner_id,
      account_id,
      campaign_id: campaign.id,
      is_complete: place,
    });
    const criteria = rows.tables['campaign_products'].filter((link) => link['campaign_id'] === campaign.id);
    const largest = market.products.findLast(({ id }) => criteria.some((link) => link['product_id'] === id))!;
    for (const { uuid } of place ? [order, benefitOrder(rows, market, order, largest)] : [order]) {
      rows.add('sales_promo_contract_orders', { owner_id, order_uuid: uuid, contract_uuid: contract.uuid });
    }
  }
}
