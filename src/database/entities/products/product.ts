import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, ValidityPeriodEntity, validityTable } from '../../entity';

/** Ids of standard-list items, in `type_id` of price lists: the products that the order screens offer. */
export enum ProductSegment {
  SFA_APP = 180008,
}

export enum ProductStatus {
  /** Products of this status are no longer sold. Old records go on naming them. */
  INACTIVE = 160002,
}

export const products = validityTable(
  'products',
  {
    name: text().notNull(),
    native_name: text(),
    description: text().notNull(),
    remarks: text(),
    external_id: text().notNull(),
    listprice: real(),
    listprice_currency: text().notNull(),
    costprice: real(),
    costprice_currency: text().notNull(),
    pricelist_id: integer().notNull(),
    status_id: integer().notNull(),
    volume: integer(),
    product_group_id: integer().notNull(),
    pack_size: integer(),
    loa1: real(),
    loa2: real(),
    loa3: real(),
    loa4: real(),
    loa5: real(),
    user_discount_allowed: integer(),
    segment_id: integer(),
    ean_number: text(),
    sap_vmsta: text(),
    is_benefit: integer(),
  },
  ['name', 'native_name', 'pricelist_id', 'segment_id'],
);

export class Product extends entity(products, ValidityPeriodEntity) {}
