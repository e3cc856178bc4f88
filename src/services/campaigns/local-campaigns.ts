import { liveIds } from '../../database/sql';
import type { ParentRows } from '../../sync/known-parents';

export const LOCAL_CAMPAIGNS: ParentRows = {
  field: 'campaign_id',
  ids: liveIds('campaigns'),
};
