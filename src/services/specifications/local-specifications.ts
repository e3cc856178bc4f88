import type { ParentRows } from '../../sync/known-parents';

/** The specifications on this device whose parts are read. */
export const LOCAL_SPECIFICATIONS: ParentRows = {
  field: 'specification_id',
  ids: 'SELECT id FROM specifications WHERE id IS NOT NULL AND is_open = 1 AND deleted_at IS NULL',
};
