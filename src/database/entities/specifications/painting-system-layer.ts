/*
 * Declares painting system layers and the rows that link them to painting systems. A layer holds
 * no system id of its own, so the link table is what lets several systems share one layer.
 */
import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const paintingSystemLayers = syncableTable('painting_system_layers', {
  name: text(),
  description: text(),
  m2_per_liter: integer(),
  number_of_layers: integer(),
  section_group_id: integer(),
  paintspec_product_id: integer(),
  cost: real(),
  area: real(),
  sort_order: integer(),
});

export class PaintingSystemLayer extends entity(paintingSystemLayers) {}

export const paintingSystemPaintingSystemLayer = syncableTable('painting_system_painting_system_layer', {
  painting_system_id: integer(),
  painting_system_layer_id: integer(),
});

export class PaintingSystemPaintingSystemLayer extends entity(paintingSystemPaintingSystemLayer) {}
