import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const specificationBuildingPart = syncableTable('specification_building_part', {
  specification_id: integer().notNull(),
  building_part_id: integer().notNull(),
});

/** A building part of the catalogue, chosen for a specification. */
export class SpecificationBuildingPart extends entity(specificationBuildingPart) {}
