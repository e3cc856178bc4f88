import type { BackendData } from './data';
import { Refusal } from './refusal';
import type { Row, Table } from './table';

export interface Relation {
  table: string;
  /** Of "one", the newest row that fits is sent. */
  sends: 'one' | 'many';
  of(row: Row, data: BackendData): readonly Row[];
}

/** How the back end names the model of a table in polymorphic columns. */
export const modelType = (model: string) => `PellixPackages\\CrmModel\\Models\\${model}`;

const related = (sends: Relation['sends'], table: string, column: string, own = 'id'): Relation => ({
  table,
  sends,
  of: (row, data) => (row[own] ? data.table(table).where(column, row[own]) : []),
});
const belongsTo = (table: string, key: string) => related('one', table, 'id', key);
const hasOne = (table: string, key: string) => related('one', table, key);
const hasMany = (table: string, key: string) => related('many', table, key);

const only = (relation: Relation, column: string, value: unknown): Relation => ({
  ...relation,
  of: (row, data) => relation.of(row, data).filter((each) => each[column] === value),
});

/** A pair of columns names the row: `<pair>_type` its model, `<pair>_id` its id. */
const morphTo = (table: string, model: string, pair: string): Relation => ({
  ...belongsTo(table, `${pair}_id`),
  of: (row, data) => (row[`${pair}_type`] === modelType(model) ? data.table(table).where('id', row[`${pair}_id`]) : []),
});

/**
 * The relations that need a line: the others follow from a column `<name>_id` and a table `<name>s`.
 * Deleted rows are never related.
 */
const RELATIONS: Record<string, Record<string, Relation>> = {
  accounts: {
    addresses: hasMany('addresses', 'account_id'),
    primaryAddress: only(hasOne('addresses', 'account_id'), 'main_address', 1),
    contacts: hasMany('contacts', 'account_id'),
    lastVisit: hasOne('visits', 'account_id'),
    lastDirectOrder: hasOne('direct_orders', 'account_id'),
    ownerDelegations: { table: 'owner_delegations', sends: 'many', of: delegationsOf },
  },
  visits: {
    calendarEvent: only(hasOne('calendar_events', 'eventable_id'), 'eventable_type', modelType('Visit')),
    primaryCampaign: belongsTo('campaigns', 'primary_campaign_id'),
  },
  attachments: {
    visits: related('many', 'visits', 'uuid', 'related_model_uuid'),
    specifications: related('many', 'specifications', 'uuid', 'related_model_uuid'),
    specificationSurfaces: related('many', 'specification_surfaces', 'uuid', 'related_model_uuid'),
    accountProductCluster: related('many', 'account_product_cluster', 'uuid', 'related_model_uuid'),
  },
  attendees: { attendable: morphTo('users', 'User', 'attendable') },
  user_distributors: { distributor: belongsTo('accounts', 'account_id') },
};

const USERS = ['owner', 'createdBy', 'modifiedBy', 'manager', 'approver', 'sourceUser', 'targetUser'];

export function relation(table: Table, name: string, data: BackendData): Relation {
  const known = RELATIONS[table.name] ?? {};
  if (Object.hasOwn(known, name)) return known[name];
  const column = name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  const target = USERS.includes(name) ? 'users' : name === 'parent' ? table.name : `${column}s`;
  if (!table.has(`${column}_id`) || !data.has(target))
    throw new Refusal(422, `${table.name} has no relation "${name}".`);
  return belongsTo(target, `${column}_id`);
}

/** Delegations of the account alone, and those of everything that its owner has. */
function delegationsOf(account: Row, data: BackendData): readonly Row[] {
  const delegations = data.table('owner_delegations');
  const links = data.table('account_owner_delegation').where('account_id', account.id);
  const all = delegations.where('source_user_id', account['owner_id']);
  return [
    ...links.flatMap((link) => delegations.where('id', link['owner_delegation_id'])),
    ...all.filter((delegation) => delegation['all_accounts'] === 1),
  ];
}
