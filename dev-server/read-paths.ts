import type { BackendData } from './data';
import type { RowTest } from './query';
import type { Row } from './table';

/** A path under which rows are read: its table, and which of them the user gets. */
export interface ReadPath {
  table: string;
  scope?: (user: Row, data: BackendData) => RowTest;
}

/** Resources whose name is not that of their table. */
const TABLES: Record<string, string> = {
  'account-opportunities': 'opportunities',
  'account-owner-delegations': 'account_owner_delegation',
  'account-product-clusters': 'account_product_cluster',
  'account-team-members': 'account_teammembers',
  'specification-building-parts': 'specification_building_part',
  'specification-sections': 'specification_section',
  'surface-pre-treatments': 'specification_surface_pre_treatment',
  'user-painting-systems': 'user_painting_system',
  'user-pre-treatments': 'user_pre_treatment',
  'user-sections': 'user_section',
};

/** Rows of the user's accounts, and what he wrote for those of others. */
const byAccount = (user: Row, data: BackendData): RowTest => {
  const accounts = accountsOf(user, data);
  return (row) => accounts.has(row['account_id'] as number) || row['owner_id'] === user.id;
};

/** Rows of the user's team, and of those whose approvals were handed to him. */
const byOwner = (user: Row, data: BackendData): RowTest => {
  const steps = data.table('approvals').where('approver_id', user.id);
  const owners = new Set([...teamOf(user, data), ...steps.map((step) => step['owner_id'])]);
  return (row) => owners.has(row['owner_id']);
};

const own =
  (user: Row): RowTest =>
  (row) =>
    row['owner_id'] === user.id;

const inCountry =
  (user: Row): RowTest =>
  (row) =>
    row['country_id'] === user['country_id'];

/** What belongs to no country is for all. */
const ofMarket =
  (user: Row): RowTest =>
  (row) =>
    !row['country_id'] || row['country_id'] === user['country_id'];

const ofPricelists = (user: Row, data: BackendData): RowTest => {
  const others = new Set(
    data
      .rows('pricelists')
      .filter((row) => !ofMarket(user)(row))
      .map(({ id }) => id),
  );
  return (row) => !others.has(row['pricelist_id'] as number);
};

const colleagues = (user: Row, data: BackendData): RowTest => {
  const known = teamOf(user, data).add(user['manager_id'] as number);
  return (row) => row['country_id'] === user['country_id'] || known.has(row.id);
};

/** Who gets what of the resources that devices read without naming an owner or account. */
const SCOPES: Record<string, ReadPath['scope']> = {
  campaigns: ofMarket,
  pricelists: ofMarket,
  pricing_rules: ofMarket,
  visit_plans: byOwner,
  visit_plan_templates: own,
};

const MOBILE_APP: Record<string, ReadPath> = {
  'my-accounts': { table: 'accounts', scope: (user, data) => mine(accountsOf(user, data)) },
  'account-stores': { table: 'accounts', scope: byOwner },
  'my-addresses': { table: 'addresses', scope: byAccount },
  'my-users': { table: 'users', scope: colleagues },
  projects: { table: 'projects', scope: inCountry },
  'my-visits': { table: 'visits', scope: byOwner },
  'store-visits': { table: 'visits', scope: byOwner },
  'store-calendar-events': { table: 'calendar_events', scope: byOwner },
  'my-surveys': { table: 'surveys', scope: ofMarket },
  'store-surveys': { table: 'surveys', scope: (user) => (row) => !!row['sfa_store_types_ids'] && ofMarket(user)(row) },
  'my-products': { table: 'products', scope: ofPricelists },
  'my-account-product-clusters': { table: 'account_product_cluster', scope: byAccount },
  'my-assortment-plans': { table: 'assortment_plans', scope: byAccount },
  'my-distributor-stocks': { table: 'distributor_stocks' },
};

export function readPath(path: string, data: BackendData): ReadPath | undefined {
  const [first, second] = path.split('/');
  if (first === 'mobile-app') return Object.hasOwn(MOBILE_APP, second) ? MOBILE_APP[second] : undefined;
  const table = TABLES[first] ?? first.replaceAll('-', '_');
  return data.has(table) ? { table, scope: SCOPES[table] } : undefined;
}

const mine =
  (ids: Set<number>): RowTest =>
  (row) =>
    ids.has(row.id);

/** The accounts that the user owns or works on, and those handed to him for a time that has not ended. */
function accountsOf(user: Row, data: BackendData): Set<number> {
  const ids = (rows: readonly Row[], column: string) => rows.map((row) => row[column] as number);
  const handed = data.table('owner_delegations').where('target_user_id', user.id);
  const delegations = handed.filter((row) => String(row['end_date']) >= data.today());
  const owners = [
    user.id,
    ...ids(
      delegations.filter((row) => row['all_accounts'] === 1),
      'source_user_id',
    ),
  ];
  return new Set([
    ...owners.flatMap((owner) => ids(data.table('accounts').where('owner_id', owner), 'id')),
    ...ids(data.table('account_teammembers').where('user_id', user.id), 'account_id'),
    ...delegations.flatMap((row) =>
      ids(data.table('account_owner_delegation').where('owner_delegation_id', row.id), 'account_id'),
    ),
  ]);
}

/** The user and everybody under him; a loop in the reporting lines ends. */
export function teamOf(user: Row, data: BackendData): Set<number> {
  const team = new Set([user.id]);
  for (const id of team) for (const { id: report } of data.table('users').where('manager_id', id)) team.add(report);
  return team;
}
