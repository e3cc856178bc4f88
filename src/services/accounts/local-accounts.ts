import { liveIds } from '../../database/sql';
import type { ParentRows } from '../../sync/known-parents';

/** For models of which only the rows of the accounts on this device are read. */
export const LOCAL_ACCOUNTS: ParentRows = {
  field: 'account_id',
  ids: liveIds('accounts'),
};
