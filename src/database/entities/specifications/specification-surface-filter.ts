import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const specificationSurfaceFilters = syncableTable(
  'specification_surface_filters',
  {
    specification_surface_uuid: text(),
    painting_system_filter_option_id: integer(),
  },
  ['specification_surface_uuid'],
);

/** A filter option that was set when the painting system of a surface was picked. */
export class SpecificationSurfaceFilter extends entity(specificationSurfaceFilters) {}
