import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const accountOwnerDelegations = syncableTable('account_owner_delegation', {
  owner_delegation_id: integer(),
  account_id: integer(),
});

/** An account that an owner delegation covers. Delegations of all accounts have no rows here. */
export class AccountOwnerDelegation extends entity(accountOwnerDelegations) {}
