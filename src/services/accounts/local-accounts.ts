import type { ParentRows } from '../../sync/known-parents';

/** For models of which only the rows of the accounts on this device are read. */
export const LOCAL_ACCOUNTS: ParentRows = {
  field: 'account_id',
  ids: 'SELECT id FROM accounts WHERE id IS NOT NULL AND deleted_at IS NULL',
};
