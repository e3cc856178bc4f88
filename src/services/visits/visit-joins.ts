import { BEGUN } from '../../database/entities/visits/visit';
import type { JoinRelation } from '../../database/where-query';

// What reads of visits join. The joined columns are named by the alias and the column.

/** The current time of a visit. One that was replaced may still be here, marked as deleted. */
export const LIVE_EVENT: JoinRelation = {
  table: 'calendar_events',
  alias: 'calendar_event',
  property: 'eventable_uuid',
  joinProperty: 'uuid',
  onExtraQuery: 'calendar_event.deleted_at IS NULL',
};
export const ACCOUNT: JoinRelation = {
  table: 'accounts',
  alias: 'account',
  property: 'id',
  joinProperty: 'account_id',
};
/**
 * The account of a `visit`, unless it went to a colleague before the visit began: then nobody can carry it out. What was
 * begun keeps its account, and can be ended.
 */
export const VISITED_ACCOUNT: JoinRelation = {
  ...ACCOUNT,
  onExtraQuery: `account.deleted_at IS NULL OR visit.status_id IN (${BEGUN.join()})`,
};
/** The owner of the account, who need not be the owner of the visit. */
export const ACCOUNT_HOLDER: JoinRelation = {
  table: 'users',
  alias: 'account_holder',
  property: 'id',
  joinProperty: 'account.owner_id',
};
export const MAIN_CONTACT: JoinRelation = {
  table: 'contacts',
  alias: 'contact',
  property: 'account_id',
  joinProperty: 'account_id',
  onExtraQuery: 'contact.deleted_at IS NULL AND contact.account_main_contact = 1',
};
export const MAIN_ADDRESS: JoinRelation = {
  table: 'addresses',
  alias: 'address',
  property: 'account_id',
  joinProperty: 'account.id',
  onExtraQuery: 'address.deleted_at IS NULL AND address.main_address = 1',
};
export const OWNER: JoinRelation = { table: 'users', alias: 'owner', property: 'id', joinProperty: 'owner_id' };
export const PROJECT: JoinRelation = {
  table: 'projects',
  alias: 'project',
  property: 'id',
  joinProperty: 'project_id',
};
export const CAMPAIGN: JoinRelation = {
  table: 'campaigns',
  alias: 'campaign',
  property: 'id',
  joinProperty: 'primary_campaign_id',
};
export const STATUS: JoinRelation = {
  table: 'std_list_items',
  alias: 'status',
  property: 'id',
  joinProperty: 'status_id',
};
export const SEGMENTATION: JoinRelation = {
  table: 'std_list_items',
  alias: 'specifier_local_segmentation_three',
  property: 'id',
  joinProperty: 'account.specifier_local_segmentation_three_id',
};
export const PLAN: JoinRelation = {
  table: 'visit_plans',
  alias: 'visit_plan',
  property: 'uuid',
  joinProperty: 'visit_plan_uuid',
};
