/*
 * Prepares the day of one representative of stores. It picks the active stores of that user,
 * changes the rows of the last five in place so that they differ from the rest, and adds visits to
 * the plan that covers today. Then the visits with a survey response get a photo, and one of them
 * is put back into progress. Plans must have been added before, as one is looked up and none is
 * made.
 */
import { gcj02ToBd09, wgs84ToGcj02 } from '../../src/core/coordinates';
import { AccountStatus, AccountType3 } from '../../src/database/entities/accounts/account';
import { AttachmentType } from '../../src/database/entities/system/attachment';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';
import { STORES_QUORVANE } from './people';
import { hourOf, visit } from './visits';

type Portfolio = Record<'accounts' | 'addresses' | 'contacts', NewRow[]>;

/** The only one of "SelectionStoreTypes" that the store survey leaves out. */
const WITHOUT_SURVEY = 950006;

/** What a representative of stores meets today and what is left of the last days. */
export function storeRound(rows: NewRows, all: Portfolio): void {
  const stores = all.accounts.filter(
    (account) =>
      account['owner_id'] === STORES_QUORVANE &&
      account['status_id'] === AccountStatus.ACTIVE &&
      account['ocf_account_type_3_id'] === AccountType3.SSO,
  );
  // At least five active stores are needed, since each of the last five has its own role. With
  // fewer, unusualStores throws.
  const unusual = unusualStores(stores.slice(-5), all);
  const today = rows.time.day(0);
  const plan = rows.tables['visit_plans'].find(
    (row) =>
      row['owner_id'] === STORES_QUORVANE && String(row['start_date']) <= today && String(row['end_date']) >= today,
  )!;
  const isWeekend = !rows.time.week(0).workdays.includes(today);
  for (const [place, account] of [...stores.slice(0, isWeekend ? 3 : 0), ...unusual].entries()) {
    // The unusual stores get the sort orders 3 to 5 either way: at a weekend the first three
    // stores come before them, on a workday 0 to 2 are left free.
    const sort_order = place + (isWeekend ? 0 : 3);
    visit(
      rows,
      { ...hourOf(today, 12), account, owner: STORES_QUORVANE },
      { visit_plan_id: plan.id, visit_plan_uuid: plan.uuid, sort_order },
    );
  }
  // Comes after the loop, so that the visits just added are looked at too.
  results(
    rows,
    rows.tables['visits'].filter((row) => row['owner_id'] === STORES_QUORVANE),
  );
}

/** Some stores lack what the others have. Gives those that make a difference at a visit. */
function unusualStores(stores: NewRow[], { accounts, addresses, contacts }: Portfolio): NewRow[] {
  const [homeless, unlocated, unasked, nameless, located] = stores;
  const addressesOf = ({ id }: NewRow) => addresses.filter((address) => address['account_id'] === id);
  const lost = { primary_address_lat: null, primary_address_lon: null };

  for (const address of addressesOf(homeless)) address['main_address'] = 0;
  // The account repeats its address and position in columns of its own, so these are emptied along
  // with the address rows.
  Object.assign(homeless, { primary_address: null, ...lost });
  for (const address of addressesOf(unlocated)) Object.assign(address, { lat: null, lon: null });
  Object.assign(unlocated, lost);
  unasked['store_type_id'] = WITHOUT_SURVEY;
  for (const contact of contacts) if (contact['account_id'] === nameless.id) contact['account_main_contact'] = 0;
  for (const address of addressesOf(located)) {
    // Converted in two steps, with longitude before latitude. The result goes into columns of its
    // own, so lat and lon stay as they were.
    const [cn_lon, cn_lat] = gcj02ToBd09(wgs84ToGcj02([Number(address['lon']), Number(address['lat'])]));
    Object.assign(address, { cn_lat: cn_lat.toFixed(6), cn_lon: cn_lon.toFixed(6) });
  }
  const dealer = accounts.find((account) => account['ocf_account_type_3_id'] === AccountType3.WHOLESALER_RESELLER)!;
  for (const store of stores) Object.assign(store, { parent_id: dealer.id, parent_name: dealer['name'] });
  // The store without a main contact and the one with converted coordinates are changed as well,
  // but get no visit from here.
  return [homeless, unlocated, unasked];
}

/** Each visit whose survey was answered has its photo; one of them was never checked out. */
function results(rows: NewRows, visits: NewRow[]): void {
  const answered = new Map(rows.tables['survey_responses'].map((row) => [row['respondable_id'], row['complete']]));
  const visited = visits.filter(({ id }) => answered.has(id));
  for (const { uuid, owner_id, created_at, updated_at } of visited) {
    const dates = { created_at, updated_at };
    const photo = { related_model_uuid: uuid, type_id: AttachmentType.PHOTO, title: 'Store photo' };
    rows.add('attachments', { ...dates, owner_id, ...photo });
  }
  // The last visit with a complete response, in the order of the rows. If there is none, no visit
  // is reopened.
  const left = visited.findLast(({ id }) => answered.get(id) === 1);
  if (!left) return;
  const checkout = { checkout_datetime: null, checkout_latitude: null, checkout_longitude: null };
  Object.assign(left, { status_id: VisitStatus.IN_PROGRESS, ...checkout });
}
