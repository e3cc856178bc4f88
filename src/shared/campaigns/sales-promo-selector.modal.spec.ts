/*
 * Fills the local database with campaigns that each differ from a matching one in a single
 * respect, then checks which of them the modal's list offers. The modal is constructed without
 * being rendered, so the test supplies its inputs and drives the list directly.
 */
import { DOCUMENT, ElementRef, runInInjectionContext } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { clock } from '../../core/clock';
import type { Campaign } from '../../database/entities/campaigns/campaign';
import type { PagedList } from '../lists/paged-list';
import { SalesPromoSelectorModal } from './sales-promo-selector.modal';

it('offers the promotions that run today and aim at the account', async () => {
  // Months count from zero, so this is 6 May 2024 at 10:00 UTC, the day that the dates below are
  // built around.
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 6, 10));
  const device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: {} } },
  ]);
  const app = await device.logIn('telesales.sfa');
  const runs = { type_id: 5700010, status_id: 5600001, start_date: '2024-05-01', end_date: '2024-05-31' };
  // Each id stands between stars. The ids 112 and 123 further down contain the digits 12 but not
  // `*12*`, and must not match.
  const targets = { accounts_ids_stringfied: '["*12*","*345*"]' };
  const campaigns: Record<string, object> = {
    'Last day': { end_date: '2024-05-06' },
    'First day': { start_date: '2024-05-06 12:00:00' },
    'Of another account': { accounts_ids_stringfied: '["*112*","*123*"]' },
    'Over yesterday': { end_date: '2024-05-05' },
    Inactive: { status_id: 5600002 },
    'Another type': { type_id: 5700001 },
    Taken: { id: 99 },
  };
  // Later spreads win: a campaign's own values replace the defaults, and `Taken` gets id 99 in
  // place of 7.
  const rows = Object.entries(campaigns).map(([name, values], i) => ({
    id: i + 1,
    name,
    ...runs,
    ...targets,
    ...values,
  }));
  await keepHere(app, 'campaigns', rows);

  const modal = runInInjectionContext(app, () => new SalesPromoSelectorModal());
  // Stands in for the bindings of a template. It works after construction because the list reads
  // the inputs only when it builds its query.
  Object.assign(modal, { accountId: () => 12, filterOut: () => [99] });
  const { list } = modal as unknown as { list: PagedList<Campaign> };
  await list.enter();
  // Sorted by name, not by insertion. A start at noon today counts although the clock says 10:00,
  // for the day decides.
  expect(list.rows().map(({ name }) => name)).toEqual(['First day', 'Last day']);
  await list.search('last');
  expect(list.rows()).toHaveLength(1);
  vi.restoreAllMocks();
  await device.end();
});
