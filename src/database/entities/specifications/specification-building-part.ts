import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const specificationBuildingPart = syncableTable(
  'specification_building_part',
  {
    specification_id: integer().notNull(),
    building_part_id: integer().notNull(),
  },
  ['specification_id'],
);

/** A building part of the catalogue, chosen for a specification. */
export class SpecificationBuildingPart extends entity(specificationBuildingPart) {
  /** Of the catalogue's part: there only when a read joined it. */
  declare building_part_name?: string | null;
  declare building_part_base_id?: number | null;
}
