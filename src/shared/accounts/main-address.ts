import type { JoinRelation } from '../../database/where-query';

/** Joins the main address of accounts, whose columns are then named "address_" and the column. */
export const MAIN_ADDRESS: JoinRelation = {
  table: 'addresses',
  alias: 'address',
  property: 'account_id',
  joinProperty: 'id',
  onExtraQuery: 'address.deleted_at IS NULL AND address.main_address = 1',
};
