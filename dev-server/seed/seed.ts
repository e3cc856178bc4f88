/*
 * Fills the tables of a back end with generated rows. Users come first; then each portfolio yields
 * accounts with their addresses and contacts, and the later steps build links, tasks, sales and
 * specifications around them. One random source, made from the seed, and one time, told from the
 * clock, go through the steps, so their order is part of the result. Apart from the users, rows
 * are collected in memory, where later steps still change earlier ones, and loaded at the end.
 */
import { AccountType3 } from '../../src/database/entities/accounts/account';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import type { BackendOptions } from '../backend-parts';
import type { BackendClock } from '../clock';
import type { BackendData } from '../data';
import { accounts, type NewRow, type Portfolio } from './accounts';
import { addresses } from './addresses';
import { contacts } from './contacts';
import { links } from './links';
import { paintCatalogue } from './paint-catalogue';
import { Random, type Weights } from './random';
import { NewRows } from './new-rows';
import {
  COATINGS_QUORVANE,
  COLLEAGUE_QUORVANE,
  COLLEAGUE_SFA,
  DECO_QUORVANE,
  MANAGER_QUORVANE,
  MANAGER_UK,
  PLANNER_SFA,
  REP_QUORVANE,
  REP_SFA,
  SFA_DIRECTOR,
  SPECIFIER_QUORVANE,
  SPECIFIER_UK,
  STORES_QUORVANE,
  TELESALES_SFA,
} from './people';
import { BELGIUM, HUNGARY, INDIA, NETHERLANDS, POLAND, UNITED_KINGDOM } from './regions';
import { sales } from './sales';
import { foreignSpecifications, scoreCards, specifications } from './specifications';
import { SeedTime } from './seed-time';
import { storeRound } from './store-round';
import { users } from './users';
import { projects, tasks } from './work';

/**
 * The weights add up to 100 here and in the lists below, so each reads as a percentage.
 */
const PROFESSIONAL: Weights = [
  [AccountType3.APPLICATOR_PAINTER_COATER_JOBBER, 45],
  [AccountType3.CONTRACTOR, 15],
  [AccountType3.SSO, 20],
  [AccountType3.WHOLESALER_DISTRIBUTOR, 6],
  [AccountType3.SPECIFIER, 14],
];
const SHOPS: Weights = [
  [AccountType3.SSO, 70],
  [AccountType3.LSO, 15],
  [AccountType3.WHOLESALER_RESELLER, 10],
  [AccountType3.E_TAIL, 5],
];
const STORES: Weights = [[AccountType3.SSO, 100]];
const DISTRIBUTORS: Weights = [[AccountType3.WHOLESALER_DISTRIBUTOR, 100]];
const QUORVANE = [NETHERLANDS, BELGIUM, UNITED_KINGDOM];
const SFA = [HUNGARY, POLAND];

/** A fiftieth of the accounts sleeps, so the largest portfolio shows 2,000. `scale` multiplies one of each edition. */
const PORTFOLIOS: (Portfolio & { scaled?: boolean })[] = [
  { owner: DECO_QUORVANE, count: 200, regions: QUORVANE, kinds: SHOPS },
  { owner: REP_SFA, count: 420, scaled: true, regions: SFA, kinds: SHOPS },
  { owner: COLLEAGUE_SFA, count: 300, regions: SFA, kinds: SHOPS },
  { owner: TELESALES_SFA, count: 90, regions: [HUNGARY], kinds: SHOPS },
  { owner: PLANNER_SFA, count: 90, regions: [INDIA], kinds: STORES },
  { owner: SFA_DIRECTOR, count: 4, regions: [INDIA], kinds: DISTRIBUTORS },
  { owner: STORES_QUORVANE, count: 90, regions: [NETHERLANDS], kinds: STORES },
  { owner: COATINGS_QUORVANE, count: 90, regions: QUORVANE, kinds: PROFESSIONAL },
  { owner: SPECIFIER_QUORVANE, count: 30, regions: [NETHERLANDS], kinds: PROFESSIONAL },
  { owner: REP_QUORVANE, count: 2040, scaled: true, regions: QUORVANE, kinds: PROFESSIONAL },
  { owner: SPECIFIER_UK, count: 20, regions: [UNITED_KINGDOM], kinds: PROFESSIONAL },
];

/** Fills the tables. The same seed gives the same rows, with dates around the clock's today. */
export function seed(data: BackendData, clock: BackendClock, options: BackendOptions): void {
  const { scale = 1, largestPortfolio = Infinity, empty, seed = 1 } = options;
  const random = new Random(seed);
  const time = new SeedTime(clock.now());
  const people = users(random, time);
  data.load('users', people);
  // An empty back end still has its users, so this comes after they are loaded.
  if (empty) return;

  const portfolios = new Map<number, NewRow[]>();
  const rows: Record<'accounts' | 'addresses' | 'contacts', NewRow[]> = { accounts: [], addresses: [], contacts: [] };
  for (const portfolio of PORTFOLIOS) {
    // Rounded up, so a small scale still leaves something: 420 × 0.01 gives 5. The limit holds for
    // unscaled portfolios too: with 20, one of 90 shrinks to 20 and one of 4 stays as it is.
    const count = Math.min(Math.ceil(portfolio.count * (portfolio.scaled ? scale : 1)), largestPortfolio);
    const first = rows.accounts.length;
    // Ids run on from one portfolio to the next: after 200 accounts the next one starts at 4201.
    for (const site of accounts(random, time, { ...portfolio, count }, 4001 + first)) {
      rows.accounts.push(site.account);
      rows.addresses.push(...addresses(random, time, site, rows.addresses.length + 1));
      rows.contacts.push(...contacts(random, time, site, rows.contacts.length + 1));
    }
    // These are the same row objects as in `rows.accounts`, so a change through either is seen in
    // both.
    portfolios.set(portfolio.owner, rows.accounts.slice(first));
  }
  const busy = [...portfolios.values()].flatMap((own) => own.slice(0, 60));
  const buildings = projects(random, time, 40);
  const others = { ...links(random, time, portfolios), tasks: tasks(random, time, busy), projects: buildings };
  const sold = new NewRows(random, time);
  sales(sold, people, buildings, portfolios);
  const british = projects(sold.random, time, 6, UNITED_KINGDOM, buildings.length + 1);
  // `others.projects` and `buildings` are one array, so this lengthens `buildings` too. The
  // British projects stand at its end, where the 30 places used below do not reach them as long as
  // 40 others come first.
  others.projects.push(...british);
  const systemSets = paintCatalogue(sold);
  const specifier = { owner: SPECIFIER_QUORVANE, manager: MANAGER_QUORVANE, count: 30, projects: buildings };
  specifications(sold, systemSets, specifier);
  specifications(sold, systemSets, { owner: SPECIFIER_UK, manager: MANAGER_UK, count: 8, projects: british });
  foreignSpecifications(sold, systemSets, specifier, COLLEAGUE_QUORVANE);
  const prepared = sold.tables['visits'].filter(
    (visit) => !visit['visit_plan_id'] && visit['status_id'] === VisitStatus.PLANNED,
  );
  others.tasks.push(...tasks(random, time, prepared, 'Visit', others.tasks.length + 1));
  // Last, so that what is drawn at random before stays the same.
  storeRound(sold, rows);
  // Null and not undefined, since undefined would bring back the default place 1 and with it the
  // many surfaces.
  specifications(sold, systemSets, { ...specifier, owner: REP_QUORVANE, count: 7, largest: null });
  scoreCards(sold);
  // Only now are the rows final, as storeRound alters accounts, addresses and contacts. A table
  // name in a later object would replace the earlier list, so a table must be filled in just one
  // of the three.
  for (const [table, list] of Object.entries({ ...rows, ...others, ...sold.tables })) data.load(table, list);
}
