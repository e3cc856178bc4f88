import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const specificationSurfacePreTreatment = syncableTable(
  'specification_surface_pre_treatment',
  {
    specification_surface_uuid: text(),
    pre_treatment_id: integer(),
    name: text(),
    description: text(),
    weight: integer(),
  },
  ['specification_surface_uuid'],
);

/** A pre-treatment of the catalogue, chosen for a surface, with texts of its own that start as copies. */
export class SpecificationSurfacePreTreatment extends entity(specificationSurfacePreTreatment) {
  /** Of the catalogue's pre-treatment: there only when a read joined it. */
  declare pre_treatment_code?: string | null;
}
