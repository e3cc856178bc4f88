/*
 * Declares the building parts of the catalogue and three link tables that tie a part to painting
 * systems, pre-treatments and sections. Each link row holds two ids, and each link table also
 * passes building_part_id in its third argument, the side shared by all three.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/**
 * The two flags use boolean mode, so 0 and 1 read as false and true; null remains possible.
 */
export const buildingParts = syncableTable('building_parts', {
  system_set_id: integer(),
  base_id: integer(),
  is_inside: integer({ mode: 'boolean' }),
  is_new: integer({ mode: 'boolean' }),
  weight: integer(),
  name: text().notNull(),
  code: text().notNull(),
});

export class BuildingPart extends entity(buildingParts) {}

// What the catalogue offers for a building part.

export const buildingPartPaintingSystem = syncableTable(
  'building_part_painting_system',
  {
    building_part_id: integer(),
    painting_system_id: integer(),
  },
  ['building_part_id'],
);

export class BuildingPartPaintingSystem extends entity(buildingPartPaintingSystem) {}

/**
 * Both ids are required here, whereas the other two links accept null.
 */
export const buildingPartPreTreatment = syncableTable(
  'building_part_pre_treatment',
  {
    building_part_id: integer().notNull(),
    pre_treatment_id: integer().notNull(),
  },
  ['building_part_id'],
);

export class BuildingPartPreTreatment extends entity(buildingPartPreTreatment) {}

export const buildingPartSection = syncableTable(
  'building_part_section',
  {
    building_part_id: integer(),
    section_id: integer(),
  },
  ['building_part_id'],
);

export class BuildingPartSection extends entity(buildingPartSection) {}
