/*
 * Declares the addresses table and its entity class, which picks one usable position from two
 * pairs of coordinates. The BD-09 pair wins when complete, then the plain pair, else both getters
 * give null.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export enum AddressType {
  /** Captured from the device's position during a visit; it goes through approval. */
  sfaAppVisit = 230020,
}

export const addresses = syncableTable(
  'addresses',
  {
    account_id: integer(),
    street: text(),
    housenumber: text(),
    housenumber_addition: text(),
    approval_status_id: integer(),
    postalcode: text(),
    city: text(),
    country_id: integer(),
    state: text(),
    main_address: integer(),
    lat: text(),
    lon: text(),
    cn_lat: text(),
    cn_lon: text(),
    phone: text(),
    fax: text(),
    type_id: integer().notNull(),
    address: text(),
    region_of_sales_id: integer(),
    province: text(),
    district: text(),
    city_class: text(),
  },
  ['account_id'],
);

/** An address of an account. `cn_lat` and `cn_lon` hold the position in the BD-09 datum. */
export class Address extends entity(addresses) {
  /**
   * Groups the four coordinates for merging: a latitude from one copy with a longitude from
   * another would name a place that neither had.
   */
  static readonly merging: MergeRules = { together: [{ choice: ['lat', 'lon', 'cn_lat', 'cn_lon'], columns: [] }] };

  /**
   * Must test the pairs in the same order as `longitude`, or the two could come from different
   * datums.
   */
  get latitude(): string | null {
    return this.hasCnPosition ? this.cn_lat : this.hasPosition ? this.lat : null;
  }

  get longitude(): string | null {
    return this.hasCnPosition ? this.cn_lon : this.hasPosition ? this.lon : null;
  }

  private get hasPosition(): boolean {
    return !!this.lat && !!this.lon;
  }

  private get hasCnPosition(): boolean {
    return !!this.cn_lat && !!this.cn_lon;
  }
}
