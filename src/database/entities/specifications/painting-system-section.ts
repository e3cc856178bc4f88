import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const paintingSystemSection = syncableTable(
  'painting_system_section',
  {
    painting_system_id: integer(),
    section_id: integer(),
    painting_system_layer_id: integer(),
    paintspec_product_id: integer(),
    weight: integer(),
    number_of_coats: integer(),
  },
  ['painting_system_id'],
);

/** One line of the make-up of a painting system. */
export class PaintingSystemSection extends entity(paintingSystemSection) {}
