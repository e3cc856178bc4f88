import type { ParentRows } from '../../sync/known-parents';

/** The surfaces on this device, whose parts are read. */
export const LOCAL_SURFACES: ParentRows = {
  field: 'specification_surface_uuid',
  type: 'string',
  ids: 'SELECT uuid AS id FROM specification_surfaces WHERE deleted_at IS NULL',
};
