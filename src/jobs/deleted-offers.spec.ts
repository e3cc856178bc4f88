import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { localTable } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { AppName } from '../core/app-state.service';
import { ProductSegment } from '../database/entities/products/product';
import { PricingRuleType } from '../database/entities/products/pricing-rule';
import { NOT_DELETED } from '../database/where-query';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { PricingRuleService } from '../services/products/pricing-rule.service';
import { ProductFilterService } from '../services/products/product-filter.service';
import { ProductProductColorService } from '../services/products/product-product-color.service';
import { ProductProductFilterService } from '../services/products/product-product-filter.service';
import { fullSteps } from './step-lists/editions';
import { StepRunner } from './step-runner';

const USER = 'rep.sfa';
const ALWAYS = { start_date: '2000-01-01', end_date: '2999-01-01' };

let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
});
afterEach(() => device.end());

it('no longer uses what the office has deleted for new orders, and goes on naming it', async () => {
  const app = await device.logIn(USER);
  const user = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  const runner = app.get(StepRunner);
  const synchronise = () => runner.run(runner.operations(fullSteps(user, AppName.SFA)), 'full-sync');
  const add = (table: string, values: object) => backend.data.insert(table, record(table, values));

  const customer = add('accounts', { owner_id: user.id }).id!;
  const address = add('addresses', { account_id: customer });
  const lost = add('accounts', { owner_id: user.id });
  add('addresses', { account_id: lost.id });
  const distributor = add('accounts', { name: 'Wholesale' }).id!;
  const link = add('user_distributors', { user_id: user.id, account_id: distributor });
  const promotion = add('campaigns', { name: 'Spring', country_id: user.country_id });
  add('pricelists', { type_id: ProductSegment.SFA_APP });
  const product_id = add('products', { owner_id: user.id }).id!;
  const discount = { ...ALWAYS, pricing_rule_type_id: PricingRuleType.PERCENTAGE_DISCOUNT, product_id };
  const agreement = add('pricing_rules', { ...discount, account_id: customer, value: 10 });
  add('pricing_rules', { ...discount, account_group_id: 7, value: 5 });
  const color = add('product_colors', { country_id: user.country_id }).id!;
  const made = add('product_product_colors', { product_id, product_color_id: color });
  const member = add('account_account_groups', { account_id: customer, account_group_id: 7 });
  await app.get(KeyValueStore).set(`${USER}:last_distributor_id`, String(distributor));

  const offered = async () => {
    await synchronise();
    const order = await app.get(DirectOrderService).createOrder({ accountId: customer });
    const product = { id: product_id, listprice: 20, product_group_id: 1, quantity: 4 };
    const [line] = await app.get(DirectOrderProductService).newLines(order, [product]);
    const promotions = localTable(app, 'campaigns');
    expect(await promotions.find({})).toMatchObject([{ name: 'Spring' }]);
    const offers = await promotions.count({ condition: 'AND', rules: [NOT_DELETED] });
    const places = await localTable(app, 'addresses').count({ condition: 'AND', rules: [NOT_DELETED] });
    return [places, offers, order.distributor_id, line.product_color_id, line.total_discount_percentage];
  };
  expect(await offered()).toEqual([2, 1, distributor, color, 10]);

  backend.data.remove('user_distributors', link.uuid);
  backend.data.remove('campaigns', promotion.uuid);
  backend.data.remove('addresses', address.uuid);
  backend.data.change('accounts', lost.uuid, { owner_id: user.id! + 1 });
  backend.data.remove('pricing_rules', agreement.uuid);
  backend.data.remove('product_product_colors', made.uuid);
  expect(await offered()).toEqual([0, 0, null, null, 5]);
  backend.data.remove('account_account_groups', member.uuid);
  expect(await offered()).toEqual([0, 0, null, null, 0]);
});

it('brings price agreements back that an empty answer took away', async () => {
  const app = await device.logIn(USER);
  const rules = app.get(PricingRuleService);
  for (const value of [5, 10]) backend.data.insert('pricing_rules', record('pricing_rules', { ...ALWAYS, value }));
  await rules.synchronizeOneWayP();
  const { fetch } = backend;
  const values = async () => (await rules.findLocalP()).map(({ value }) => value).sort();
  const meta = { pagination: { total: 0, current_page: 1, total_pages: 1 } };
  backend.fetch = async () => Response.json({ data: [], meta });
  await rules.synchronizeOneWayP();
  expect(await values()).toEqual([]);
  backend.fetch = fetch;
  await rules.synchronizeOneWayP();
  expect(await values()).toEqual([10, 5]);
});

it('no longer offers a product category that the office has merged into another one', async () => {
  const app = await device.logIn(USER);
  const { country_id, id: owner_id } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  const { id: product_id } = backend.data.insert('products', record('products', {}));
  const filters = [1, 2].map(() =>
    backend.data.insert('product_filters', record('product_filters', { country_id, owner_id })),
  );
  const links = filters.map(({ id: product_filter_id }) =>
    backend.data.insert(
      'product_product_filters',
      record('product_product_filters', { product_id, product_filter_id }),
    ),
  );
  const offered = async () => {
    const services = [app.get(ProductFilterService), app.get(ProductProductFilterService)];
    for (const service of services) await service.synchronizeOneWayP();
    return Promise.all(services.map(async (service) => (await service.findLocalP({ deleted_at: null })).length));
  };
  expect(await offered()).toEqual([2, 2]);
  backend.data.remove('product_product_filters', links[0].uuid);
  backend.data.remove('product_filters', filters[0].uuid);
  expect(await offered()).toEqual([1, 1]);
});

it('compares no ids again and again since the links of a deleted product are still there', async () => {
  const app = await device.logIn(USER);
  const { country_id, id: owner_id } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  const links = app.get(ProductProductColorService);
  const products = [1, 2].map(() => backend.data.insert('products', record('products', { owner_id })));
  const { id: product_color_id } = backend.data.insert('product_colors', record('product_colors', { country_id }));
  for (const { id } of products) {
    backend.data.insert(
      'product_product_colors',
      record('product_product_colors', { product_id: id, product_color_id }),
    );
  }
  await links.synchronizeOneWayP();
  backend.data.remove('products', products[0].uuid);
  await links.synchronizeOneWayP();
  expect((await links.findLocalP()).map(({ id }) => id)).toEqual([2]);
  const asked = vi.spyOn(backend, 'fetch');
  await links.synchronizeOneWayP();
  // What is new, and how many there are.
  expect(asked).toHaveBeenCalledTimes(2);
});
