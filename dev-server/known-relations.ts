import { modelType } from '../src/services/system/model-type';
import type { BackendData } from './data';
import { Refusal } from './refusal';
import { belongsTo, hasMany, hasOne, listed, morphTo, only, related, through, type Relation } from './relations';
import type { Row, Table } from './table';

const campaignVisits = hasMany('campaign_visits', 'campaign_id');
const surveysOfVisit = listed('surveys', 'survey_ids');
const visitsOfSurvey: Relation = {
  table: 'visits',
  sends: 'many',
  of: (survey, data) => {
    const visits = data.rows('campaign_visits').filter((row) => (row['survey_ids'] as number[])?.includes(survey.id));
    const campaigns = new Set(visits.map((row) => row['campaign_id']));
    return [...campaigns].flatMap((id) => data.table('visits').where('primary_campaign_id', id));
  },
};
const idsOf = (relation: Relation, column: string): Relation => ({ ...relation, column });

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
    campaigns: through(hasMany('campaign_targets', 'targetable_id'), belongsTo('campaigns', 'campaign_id')),
  },
  visits: {
    calendarEvent: only(hasOne('calendar_events', 'eventable_id'), 'eventable_type', modelType('Visit')),
    primaryCampaign: belongsTo('campaigns', 'primary_campaign_id'),
    attendees: only(hasMany('attendees', 'targetable_id'), 'targetable_type', modelType('Visit')),
    surveys: through(belongsTo('campaigns', 'primary_campaign_id'), campaignVisits, surveysOfVisit),
    distributionSurveys: hasMany('distribution_surveys', 'visit_id'),
    pricingSurveys: hasMany('pricing_surveys', 'visit_id'),
  },
  campaigns: {
    visits: campaignVisits,
    attachments: related('many', 'attachments', 'related_model_uuid', 'uuid'),
    targetAccountIds: idsOf(hasMany('campaign_targets', 'campaign_id'), 'targetable_id'),
    campaignProductIds: idsOf(hasMany('campaign_products', 'campaign_id'), 'product_id'),
    campaignStockHistoryProductIds: idsOf(listed('products', 'stock_history_product_ids'), 'id'),
  },
  campaign_visits: { surveys: surveysOfVisit },
  surveys: { questions: hasMany('survey_questions', 'survey_id'), visits: visitsOfSurvey },
  attachments: {
    visits: related('many', 'visits', 'uuid', 'related_model_uuid'),
    specifications: related('many', 'specifications', 'uuid', 'related_model_uuid'),
    specificationSurfaces: related('many', 'specification_surfaces', 'uuid', 'related_model_uuid'),
    accountProductCluster: related('many', 'account_product_cluster', 'uuid', 'related_model_uuid'),
  },
  attendees: { attendable: morphTo({ User: 'users', Contact: 'contacts' }, 'attendable') },
  // A task has one link only, and carries it itself.
  tasks: { taskables: { table: 'tasks', sends: 'many', of: (task) => [task] } },
  user_distributors: { distributor: belongsTo('accounts', 'account_id') },
  document_folders: { parentFolder: belongsTo('document_folders', 'parent_folder_id') },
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
