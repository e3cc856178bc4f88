import type { ParentRows } from '../../sync/known-parents';

export const LOCAL_CAMPAIGNS: ParentRows = {
  field: 'campaign_id',
  ids: 'SELECT id FROM campaigns WHERE id IS NOT NULL AND deleted_at IS NULL',
};
