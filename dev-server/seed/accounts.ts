/*
 * Generates the accounts of one representative, each handed out with the region and city it was
 * built from, so that addresses and phone numbers can follow from the same place. The generator
 * works through the places 0 to `count` - 1, and remainders of the place decide which accounts are
 * special, while the rest is drawn from `random`. Two things are carried from one account to the
 * next: the names already taken and the previous site, which a delivery account hangs below.
 * Prospects are cut short: they get no sales figures, credit or tax number.
 */
import {
  AccountLocalSegmentation,
  AccountShipToType,
  AccountStatus,
  AccountType3,
} from '../../src/database/entities/accounts/account';
import { ApprovalStatus } from '../../src/database/entities/approvals/approval';
import type { RowValues } from '../table';
import type { Random, Weights } from './random';
import type { City, Region } from './regions';
import type { SeedTime } from './seed-time';

export type NewRow = RowValues & { uuid: string; id: number };

/** Where an account is, and what its address and people follow from. */
export interface Site {
  account: NewRow;
  region: Region;
  city: City;
}

/** The accounts of one representative. */
export interface Portfolio {
  owner: number;
  count: number;
  /**
   * Must not be empty. The first region gets the places ending in 0 to 6, and its currency is used
   * for all accounts of the portfolio, also for those in other regions.
   */
  regions: readonly Region[];
  /** Values of `AccountType3`. */
  kinds: Weights;
}

/**
 * The weights add up to 100, so each one reads as a percentage.
 */
const STATUSES: Weights = [
  [AccountStatus.ACTIVE, 78],
  [AccountStatus.NEW, 6],
  [AccountStatus.IN_CONTACT, 6],
  [AccountStatus.STRATEGIC, 4],
  [AccountStatus.ORDER_BLOCKED, 3],
  [AccountStatus.PLANNING, 3],
];
const APPROVALS: Weights = [
  [ApprovalStatus.APPROVED, 70],
  [ApprovalStatus.IN_APPROVAL, 14],
  [ApprovalStatus.OPEN, 12],
  [ApprovalStatus.REJECTED, 4],
];
/** Accounts that a representative does not get to see. */
const SLEEPING = [AccountStatus.DORMANT, AccountStatus.CLOSED, AccountStatus.INACTIVE];
const SUB_TYPES: Record<number, number> = {
  [AccountType3.APPLICATOR_PAINTER_COATER_JOBBER]: 100001,
  [AccountType3.CONTRACTOR]: 100002,
  [AccountType3.SSO]: 100003,
  [AccountType3.LSO]: 100004,
  [AccountType3.WHOLESALER_DISTRIBUTOR]: 100005,
  [AccountType3.SPECIFIER]: 100006,
};
/**
 * A numeric TypeScript enum also maps its numbers back to names, so its values hold both. The
 * filter keeps the numbers.
 */
const SEGMENTS = Object.values(AccountLocalSegmentation).filter((value) => typeof value === 'number');

/** One business of a kind is called after its city; families tell themselves apart by first names, then by their city. */
function businessName(random: Random, region: Region, city: string, taken: Set<string>): string {
  const pattern = random.pick(region.businesses);
  const family = random.pick(region.lastNames);
  const called = (name: string) => pattern.replace(/[?#]/, name);
  const full = called(`${random.pick(region.firstNames)} ${family}`);
  // Ordered from the plainest name to the most specific, and the first free one wins. With the
  // pattern "Farben #", Anna Weber and Köln, the candidates are "Farben Köln", "Farben Weber",
  // "Farben Anna Weber" and "Farben Anna Weber Köln". A pattern without "#" never stands for a
  // city, so it starts with the family.
  const names = [...(pattern.includes('#') ? [called(city)] : []), called(family), full, `${full} ${city}`];
  const name = names.find((each) => !taken.has(each)) ?? `${full} ${random.pick(region.streets)}`;
  taken.add(name);
  return name;
}

/**
 * Avoids naming the city twice: a name that contains it already gets the region's word for a
 * branch instead.
 */
const branchName = (name: string, { branch }: Region, city: string) =>
  `${name}, ${name.includes(city) ? branch : city}`;

/** Every fiftieth account sleeps, and every twentieth takes the deliveries of the one before. */
export function* accounts(random: Random, time: SeedTime, portfolio: Portfolio, firstId: number): Generator<Site> {
  const { owner, count, regions, kinds } = portfolio;
  const taken = new Set<string>();
  let before: Site | undefined;
  for (let place = 0; place < count; place++) {
    // Places 19, 39, 59 and so on deliver for the account just before them. That one is never a
    // delivery account itself, so the parents stay one level deep.
    const soldTo = place % 20 === 19 ? before : undefined;
    // A delivery account stays in the region of its parent. For the others, with three regions,
    // places 0 to 6 use region 0, and 7, 8 and 9 use regions 1, 2 and 0.
    const region = soldTo?.region ?? regions[place % 10 < 7 ? 0 : place % regions.length];
    const city = random.pick(region.cities);
    const business = businessName(random, region, city[0], taken);
    const name = soldTo ? branchName(String(soldTo.account['name']), region, city[0]) : business;
    const kind = soldTo ? AccountShipToType.SHIP_TO : random.weighted(kinds);
    const isStore = kind === AccountType3.SSO || kind === AccountType3.LSO;
    // Decides many columns below: a prospect has an empty `sap_id` and `vat_number`, null credit
    // columns and no sales. A delivery account is never one.
    const isProspect = !soldTo && random.chance(0.12);
    // `plain` replaces "ł" by hand because NFD splits off accents but leaves that letter whole,
    // and the last step would drop it. "Łódź Farby" becomes "lodzfarby.example".
    const domain = `${plain(name)}.example`;
    // One number feeds several ids: with `firstId` 1, place 0 has 100001, which gives `sap_id`
    // "0000100001" and `external_id` "C100001".
    const number = 100_000 + firstId + place;
    // The rules by place can meet: place 99 is both the fiftieth of its run and a twentieth, so it
    // is a delivery account that sleeps.
    const account: NewRow = {
      id: firstId + place,
      uuid: random.uuid(),
      ...time.written(random.between(1, 1200)),
      owner_id: owner,
      created_by_id: owner,
      modified_by_id: owner,
      name,
      name2: random.chance(0.1) ? region.branch : null,
      type_id: isProspect ? 90002 : kind === AccountType3.WHOLESALER_DISTRIBUTOR ? 90003 : 90001,
      sub_type_id: SUB_TYPES[kind] ?? 100008,
      ocf_account_type_3_id: kind,
      industry_id: 120001 + (place % 8),
      status_id: place % 50 === 49 ? random.pick(SLEEPING) : random.weighted(STATUSES),
      approval_status_id: random.weighted(APPROVALS),
      parent_id: soldTo?.account.id ?? null,
      parent_name: soldTo?.account['name'] ?? null,
      sap_id: isProspect ? '' : String(number).padStart(10, '0'),
      external_id: `C${number}`,
      axaptaid: random.chance(0.3) ? `AX${number}` : '',
      general_email: `info@${domain}`,
      general_phone: phone(random, region),
      fax: '',
      website: random.chance(0.8) ? `www.${domain}` : '',
      searchterm: plain(name).slice(0, 10).toUpperCase(),
      vat_number: isProspect ? '' : `${region.vat}${random.digits(9)}`,
      visit_frequency_id: random.between(130001, 130006),
      primary_nrv_brand_id: random.between(140001, 140006),
      ...(isProspect ? {} : sales(random)),
      is_dormant: 0,
      is_focus_customer: random.chance(0.15) ? 1 : 0,
      activity_radius: random.between(5, 80),
      paints_share: random.between(5, 95),
      total_store_m2: isStore ? random.between(40, 2400) : null,
      is_wholesaler: kind === AccountType3.WHOLESALER_DISTRIBUTOR ? 1 : 0,
      store_type_id: isStore ? random.between(950001, 950005) : null,
      smd_id: isStore ? `S${random.digits(5)}` : null,
      engagement_target: isProspect ? 0 : random.between(0, 6),
      is_prospect: isProspect ? 1 : 0,
      specifier_local_segmentation_three_id: random.pick(SEGMENTS),
      // A representative has one price list for all of them.
      currency_id: regions[0].currency,
      total_sales_last_year_currency_id: regions[0].currency,
      credit_limit: isProspect ? null : random.between(2, 60) * 500,
      amount_credit_status: isProspect ? null : random.between(0, 20_000),
      region_of_sales_id: region.sales[place % region.sales.length],
      route: `${region.vat}-${random.between(1, 24)}`,
    };
    // The yielded object is the one kept here, so changes a consumer makes to `account` before
    // asking for the next site are seen by a delivery account that follows.
    before = { account, region, city };
    yield before;
  }
}

export const phone = (random: Random, region: Region) =>
  `${region.phone} ${random.digits(3)} ${random.digits(2)} ${random.digits(2)}`;

/** "Győri Festék Kft." as "gyorifestekkft". */
export const plain = (text: string) =>
  text
    .toLowerCase()
    .replaceAll('ł', 'l')
    .normalize('NFD')
    .replace(/[^a-z0-9]/g, '');

/** Sales to date follow from last year's, so that the figures of one account fit together. */
function sales(random: Random): RowValues {
  // The cube makes small accounts common and large ones rare: a draw of 0.5 gives 23,300, where an
  // even spread would give 90,800.
  const lastYear = Math.round(800 + random.next() ** 3 * 180_000);
  // Takes a random part of last year's sales between the two bounds, rounded to cents. With 23,300
  // and a draw of 0.5, `share(0.3, 0.7)` is 11,650.
  const share = (least: number, most: number) =>
    Math.round(lastYear * (least + random.next() * (most - least)) * 100) / 100;
  return {
    total_sales_last_year: lastYear,
    ytd_sales: share(0.3, 0.7),
    lytd_sales: share(0.35, 0.6),
    mtd_sales: share(0.02, 0.1),
    lymtd_sales: share(0.03, 0.09),
    ytd_forecasted_sales: share(0.4, 0.6),
    mtd_forecasted_sales: share(0.05, 0.09),
  };
}
