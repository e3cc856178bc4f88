/*
 * Seeds the commercial data around the accounts, market by market. Shared rows such as unit types
 * and documents come first; then each market gets surveys and campaigns, after which every
 * representative of that region gets plans, visits, orders and the like according to his entry in
 * WORK. Later steps take the rows returned by earlier ones, so the order of calls matters.
 * Opportunities and cases follow at the end, for two representatives only.
 */
import { AccountShipToType, AccountStatus, AccountType3 } from '../../src/database/entities/accounts/account';
import { VisitPlanStatus } from '../../src/database/entities/visits/visit-plan';
import type { NewRow } from './accounts';
import { agenda, everyKind, usualDay } from './agenda';
import { aimAt, campaigns } from './campaigns';
import { caseRows } from './case-rows';
import { catalogues, type Catalogue } from './catalogue';
import { assortmentPlans, contracts, distributors, unitTypes } from './distribution';
import { documentRows } from './documents';
import type { NewRows } from './new-rows';
import { opportunities } from './opportunities';
import { orders } from './orders';
import {
  COATINGS_QUORVANE,
  DECO_QUORVANE,
  PEOPLE,
  PLANNER_SFA,
  REP_QUORVANE,
  REP_SFA,
  SFA_DIRECTOR,
  STORES_QUORVANE,
  TELESALES_SFA,
} from './people';
import { pricingRules } from './pricing';
import { INDIA } from './regions';
import { surveys } from './surveys';
import { templates } from './templates';
import { responses, storeChecks, workdays } from './visit-results';
import { visitPlans, type Plans } from './visit-plans';

/**
 * What to create for one representative. A missing flag means no, and without plans no visit plans
 * are made.
 */
interface Work {
  /**
   * Has to be the id of an entry in PEOPLE, since region and manager are looked up there without a
   * check.
   */
  owner: number;
  plans?: Plans;
  /** Visits outside plans, and orders. */
  hasAgenda?: boolean;
  /** Has a visit of each kind today. */
  isBusyToday?: boolean;
  /**
   * Without it the work ends after the assortment plans: no pricing rules, orders or contracts.
   */
  takesOrders?: boolean;
  /** Of another business, which the campaigns reach later. */
  isApart?: boolean;
}

/** The busy accounts of a representative, of one kind or of all. */
type AccountsOf = (owner: number, kind?: AccountType3) => NewRow[];

const { DRAFT, IN_APPROVAL, APPROVED, REJECTED } = VisitPlanStatus;
/**
 * APPROVED stands twice, so five entries cover the four states.
 */
const EACH_STATE = [APPROVED, APPROVED, IN_APPROVAL, DRAFT, REJECTED];

/**
 * An owner is handled in the market whose region is his own; if no catalogue had that region, his
 * entry would be passed over silently.
 */
const WORK: Work[] = [
  // The month after next is free for a new plan.
  {
    owner: REP_SFA,
    plans: { by: 'month', states: [APPROVED, APPROVED, REJECTED] },
    hasAgenda: true,
    isBusyToday: true,
    takesOrders: true,
  },
  {
    owner: TELESALES_SFA,
    plans: { by: 'month', states: EACH_STATE },
    hasAgenda: true,
    isBusyToday: true,
    takesOrders: true,
  },
  {
    owner: PLANNER_SFA,
    plans: { by: 'month', states: EACH_STATE },
    hasAgenda: true,
    isBusyToday: true,
    takesOrders: true,
  },
  { owner: STORES_QUORVANE, plans: { by: 'week', states: EACH_STATE } },
  { owner: REP_QUORVANE, plans: { by: 'week', states: EACH_STATE }, hasAgenda: true, takesOrders: true },
  { owner: COATINGS_QUORVANE, hasAgenda: true, takesOrders: true },
  { owner: DECO_QUORVANE, hasAgenda: true, takesOrders: true, isApart: true },
];

/** At how many accounts of each representative the campaigns aim. */
const TARGETED = 30;

/** What the representatives work with beside their accounts: products, campaigns, surveys, visits, orders and so on. */
export function sales(
  rows: NewRows,
  users: readonly NewRow[],
  projects: NewRow[],
  portfolios: ReadonlyMap<number, NewRow[]>,
): void {
  // Keeps the order of the portfolio and takes at most 60. An owner without a portfolio gives an
  // empty list, and without a kind all busy accounts count.
  const accountsOf: AccountsOf = (owner, kind) =>
    (portfolios.get(owner) ?? [])
      .filter((account) => isBusy(account) && (!kind || account['ocf_account_type_3_id'] === kind))
      .slice(0, 60);
  const units = unitTypes(rows);
  documentRows(rows);
  for (const market of catalogues(rows)) {
    const team = WORK.filter(({ owner }) => regionOf(owner) === market.region);
    workOf(rows.in(market.region.timeZone), market, team, units, accountsOf);
    // Unlike accountsOf, this requires both owners to have a portfolio. The currency decides which
    // of their accounts belong to this market, so the list can be empty.
    const sellers = [REP_SFA, SFA_DIRECTOR]
      .flatMap((owner) => portfolios.get(owner)!)
      .filter((account) => isBusy(account) && sells(account) && account['currency_id'] === market.region.currency);
    distributors(rows, market, sellers.slice(0, 6), team.flatMap(({ owner, isApart }) => (isApart ? [] : owner))); // prettier-ignore
  }
  workdays(rows.in(INDIA.timeZone), PLANNER_SFA);

  for (const owner of [REP_QUORVANE, COATINGS_QUORVANE]) {
    opportunities(rows, owner, projects, accountsOf(owner));
    caseRows(
      rows,
      users.find(({ id }) => id === owner)!,
      accountsOf(owner),
    );
  }
}

/**
 * Surveys have to exist before the campaigns, which take them as input, and the campaigns before
 * the visits that refer to them.
 */
function workOf(all: NewRows, market: Catalogue, team: Work[], units: NewRow[], accountsOf: AccountsOf): void {
  const asked = surveys(all, market);
  // One list of up to 30 accounts for each representative. Those set apart are left out here and
  // get their targets through aimAt in the loop.
  const targets = team.flatMap(({ owner, isApart }) => (isApart ? [] : [accountsOf(owner).slice(0, TARGETED)]));
  const { visited, stockCount, promotions } = campaigns(all, market, asked, targets);
  for (const { owner, plans, hasAgenda, isBusyToday, takesOrders, isApart } of team) {
    const rows = isApart ? all.apart() : all;
    const accounts = accountsOf(owner);
    // The manager may be null in Person, but each owner in WORK has one.
    const submitter = { owner, manager: PEOPLE.find(({ id }) => id === owner)!.manager! };
    if (isApart) for (const account of accounts.slice(0, TARGETED)) aimAt(rows, visited, account);
    // Plans cover only accounts of type SSO. Without plans the list is empty, so there are no
    // visits to answer the store survey for.
    const planned = plans ? visitPlans(rows, plans, submitter, accountsOf(owner, AccountType3.SSO)) : [];
    responses(rows, asked.store, planned);
    if (plans?.by === 'week') templates(rows, owner, accountsOf(owner, AccountType3.SSO));
    if (hasAgenda) {
      const today = isBusyToday ? everyKind : usualDay;
      // Uses the same first 30 accounts at which the campaign aims, so the visits fall on targeted
      // accounts.
      const visits = agenda(rows, { owner, accounts: accounts.slice(0, TARGETED), campaign: visited }, today);
      responses(rows, asked.shelfCheck, visits, visited);
      storeChecks(rows, market, visits, stockCount);
    }
    assortmentPlans(rows, units, accounts.slice(0, 30), market.rate);
    if (!takesOrders) continue;
    pricingRules(rows, market, accounts);
    // The orders are created first, as the argument is evaluated before the call, and contracts
    // receives the result.
    contracts(rows, market, promotions, orders(rows, market, submitter, accounts));
  }
}

/**
 * Active accounts, without those that are merely a ship-to address.
 */
const isBusy = (account: NewRow) =>
  account['status_id'] === AccountStatus.ACTIVE && account['ocf_account_type_3_id'] !== AccountShipToType.SHIP_TO;

const sells = (account: NewRow) =>
  [AccountType3.WHOLESALER_DISTRIBUTOR, AccountType3.WHOLESALER_RESELLER].includes(
    account['ocf_account_type_3_id'] as number,
  );

/**
 * Returns the shared region object itself, which is what makes the comparison with === in sales
 * work.
 */
const regionOf = (owner: number) => PEOPLE.find(({ id }) => id === owner)!.region;
