/*
 * Tests the stock counts service against a device with an empty backend, on a day the tests set
 * themselves. Each test places its own campaigns with `aim`, adds products where it needs them,
 * and then goes the way of the app: find the campaign, read its products, save counts and read
 * again.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { clock } from '../../../../core/clock';
import { CampaignStatus } from '../../../../database/entities/campaigns/campaign';
import { ProductStatus } from '../../../../database/entities/products/product';
import { AccountStockHistoryService } from '../../../../services/visits/account-stock-history.service';
import { StockCountsService } from './stock-counts.service';

/**
 * Fits the rows of `aim`: the account is its `targetable_id`, and the first campaign gets id 1.
 */
const PLACE = { accountId: 3, campaignId: 1, visitUuid: 'today' };
const RUNNING = {
  start_date: '2026-05-01 00:00:00',
  end_date: '2026-05-20 00:00:00',
  status_id: CampaignStatus.ACTIVE,
  stock_history_products_ids_stringfied: '[8,9,10]',
};

let device: Device;
let app: Injector;
let counts: StockCountsService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('telesales.sfa');
  counts = app.get(StockCountsService);
  // Set after the login, which therefore still runs on the real clock.
  setDay('2026-05-20');
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

/**
 * Noon in UTC falls on the same date in nearly all time zones, which matters as the service works
 * with the local day. A second call just moves the day.
 */
const setDay = (day: string) => vi.spyOn(clock, 'now').mockReturnValue(Date.parse(`${day}T12:00:00Z`));

async function aim(campaigns: object[]): Promise<void> {
  // What a test passes in comes last and overrides the defaults. Ids and names count from 1, so
  // the third campaign is "3".
  const rows = campaigns.map((campaign, place) => ({ ...RUNNING, id: place + 1, name: `${place + 1}`, ...campaign }));
  await keepHere(app, 'campaigns', rows);
  const targets = rows.map(({ id }) => ({ id, campaign_id: id, targetable_id: 3 }));
  await keepHere(app, 'campaign_targets', targets);
}

it('offers the campaigns that ask for counts, up to their last day', async () => {
  await aim([
    {},
    { stock_history_products_ids_stringfied: '[]' },
    { stock_history_products_ids_stringfied: null },
    { status_id: CampaignStatus.PLANNED },
    { end_date: '2026-05-19 23:59:59' },
    { start_date: '2026-05-20 15:00:00' },
  ]);
  // The first ends on this very day and the sixth starts at 15:00, three hours after the set time:
  // days count whole. The others have no products, are planned, or ended the day before.
  expect((await counts.campaigns(3)).map(({ campaign_name }) => campaign_name)).toEqual(['1', '6']);
  expect(await counts.campaigns(4)).toEqual([]);
});

it('asks for what is left of an old price list, but not for what is no longer sold', async () => {
  await aim([{}]);
  await keepHere(app, 'pricelists', [{ id: 1, valid_to: '2026-01-01' }]);
  await keepHere(app, 'products', [
    // Read for this campaign alone.
    { id: 8, pricelist_id: 1, deleted_at: '2026-01-01 10:00:00' },
    { id: 9, status_id: ProductStatus.INACTIVE },
    { id: 10, valid_to: '2026-01-01' },
  ]);
  const [campaign] = await counts.campaigns(3);
  // Product 8 stays although it is marked as deleted and its price list has run out. Product 9 is
  // inactive, and 10 is past its own last day.
  expect((await counts.productsOf(campaign, PLACE)).map(({ id }) => id)).toEqual([8]);
});

it('stores the products that were counted, an empty shelf too, for this visit and day', async () => {
  await aim([{}]);
  await keepHere(
    app,
    'products',
    [8, 9, 10, 11].map((id) => ({ id, name: `Paint ${id}` })),
  );
  const [campaign] = await counts.campaigns(3);
  const read = () => counts.productsOf(campaign, PLACE);
  const shown = async () => (await read()).map(({ count }) => count && [count.stock_level, count.product_price]);

  const empty = { stock_level: 0, product_price: 0 };
  // Product 9 gets no entry and so no row, while the zeros for 10 are stored.
  await counts.save(await read(), { 8: { stock_level: 7, product_price: 2.5 }, 10: empty }, PLACE);
  await counts.save(await read(), { 8: { stock_level: 6, product_price: 2.5 } }, PLACE);
  // Sorted by name as text: "Paint 10", "Paint 8", "Paint 9". Product 11 is missing because the
  // campaign does not list it.
  expect(await shown()).toEqual([[0, 0], [6, 2.5], undefined]);
  const stored = await app.get(AccountStockHistoryService).findLocalP({ product_id: 8 });
  // One row for two saves: the second read brought the uuid along, so the row was updated.
  expect(stored).toMatchObject([{ display_name: 'Paint 8', stock_date: '2026-05-20', visit_uuid: 'today' }]);

  setDay('2026-05-21');
  expect(await shown()).toEqual([undefined, undefined, undefined]);
});
