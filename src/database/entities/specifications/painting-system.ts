/*
 * Declares the painting systems of the catalogue and their entity class.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/**
 * `active` is a plain integer without a default, so it can be null as well as a number.
 */
export const paintingSystems = syncableTable('painting_systems', {
  system_set_id: integer(),
  code: text(),
  name: text(),
  top_coat_name: text(),
  description: text(),
  /** Years until the first application, and between checks and repaints. */
  maintenance_base: integer(),
  maintenance_check: integer(),
  maintenance_repaint: integer(),
  warranty: integer(),
  active: integer(),
  sort_order: integer(),
});

export class PaintingSystem extends entity(paintingSystems) {}
