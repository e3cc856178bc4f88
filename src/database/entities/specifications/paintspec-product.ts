/*
 * Declares the paintspec products and their entity class. Thinning ratio, dft and wft are texts,
 * not numbers to calculate with.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const paintspecProducts = syncableTable('paintspec_products', {
  code: text(),
  name: text(),
  thinning_agent: text(),
  thinning_ratio: text(),
  dft: text(),
  wft: text(),
  country_id: integer(),
  image_url: text(),
});

export class PaintspecProduct extends entity(paintspecProducts) {}
