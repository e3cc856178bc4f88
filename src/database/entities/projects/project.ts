/*
 * Declares the projects table and an entity class that adds display values and one derived getter
 * to the stored columns.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/**
 * The two amounts name their currency differently: total_paint_value by a text,
 * gross_development_value by an id.
 */
export const projects = syncableTable('projects', {
  name: text(),
  street: text(),
  postalcode: text(),
  city: text(),
  province: text(),
  district: text(),
  state: text(),
  country_id: integer(),
  lat: text(),
  lon: text(),
  description: text(),
  status_id: integer(),
  primary_nrv_brand_id: integer(),
  type_id: integer(),
  region_of_sales_id: integer().notNull(),
  external_id: text(),
  total_paint_value: integer().notNull(),
  total_paint_value_currency: text(),
  gross_development_value: integer(),
  gross_development_value_currency_id: integer(),
  paint_lifecycle_id: integer(),
  industry_sector_id: integer(),
  painting_start_date: text(),
  painting_end_date: text(),
  suggested_repaint_date: text(),
  funding_id: integer(),
  paint_development_percentage_calculated: integer().default(0),
});

/** A building project. */
export class Project extends entity(projects) {
  /**
   * Declared for the type checker only: `declare` emits no field, so nothing resets a value that
   * the base constructor assigned. None of these are columns above.
   */
  declare owner_fullname?: string | null;
  declare country_value?: string | null;
  declare status_value?: string | null;
  declare funding_value?: string | null;
  declare industry_sector_value?: string | null;
  declare paint_lifecycle_value?: string | null;
  declare primary_nrv_brand_value?: string | null;
  declare region_of_sales_value?: string | null;
  declare gross_development_value_currency_value?: string | null;

  /**
   * Read-only, as there is no setter. Null passes through as null, and is distinct from the column
   * default 0.
   */
  get paint_development(): number | null {
    return this.paint_development_percentage_calculated;
  }
}
