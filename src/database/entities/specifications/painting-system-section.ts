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
export class PaintingSystemSection extends entity(paintingSystemSection) {
  /** What it refers to: there only when a read joined it. */
  declare section_code?: string | null;
  declare section_name?: string | null;
  declare section_description?: string | null;
  declare paintspec_product_name?: string | null;
}
