/*
 * Declares the accounts table, the numeric ids that some of its columns hold, and the entity class
 * through which a row is read. Besides its own columns the class types fields that exist only when
 * a query joined them, so they may be undefined. The getters derive the position and the display
 * name from both kinds of field and store nothing, so they follow each change of the row.
 */
import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/** Ids of standard-list items, in `ocf_account_type_3_id`. */
export enum AccountType3 {
  E_TAIL = 10130019,
  LSO = 10130031,
  SSO = 10130046,
  WHOLESALER_DISTRIBUTOR = 10130017,
  WHOLESALER_RESELLER = 10130054,
  APPLICATOR_PAINTER_COATER_JOBBER = 10130005,
  SPECIFIER = 10130047,
  CONTRACTOR = 10130013,
}

/** A further value of `ocf_account_type_3_id`: the account is only delivered to. */
export enum AccountShipToType {
  SHIP_TO = 10130015,
}

/**
 * The numbers are stored ids and not positions: 110014 has no member, so do not count on an
 * unbroken range.
 */
export enum AccountStatus {
  ACTIVE = 110001,
  ORDER_BLOCKED = 110002,
  NEW = 110003,
  IN_CONTACT = 110004,
  PREPARE_BID = 110005,
  BIDDING = 110006,
  WON = 110007,
  LOST = 110008,
  PARTIALLY_WON = 110009,
  PLANNING = 110010,
  ASSESS = 110011,
  ASSESS_NEED_BIG_PICTURE = 110012,
  OBJECTION_HANDLING_NEGOTIATION = 110013,
  STRATEGIC = 110015,
  DORMANT = 110016,
  CLOSED = 110017,
  REJECTED = 110018,
  INACTIVE = 110019,
}

export enum AccountSalesRegion {
  DELHI_AND_RAJASTHAN = 50404,
  GUJARAT_AND_APT = 50407,
  KARNATAKA_AND_KERALA = 50350,
  KOLKATA_AND_NENB = 50344,
  MAHARASHTRA_AND_GOA = 50347,
  MPCGO = 50406,
  ROBBJ = 50345,
  TAMIL_NADU = 50349,
  UP_UNITED = 50405,
  UPPER_NORTH = 50341,
}

/** Values of `specifier_local_segmentation_three_id`. */
export enum AccountLocalSegmentation {
  SILVER = 940006,
  GOLD = 940004,
  PLATINUM = 940003,
  B1 = 940005,
  B2 = 940008,
  CORVEX_POINT = 940007,
  POS1 = 940009,
  POS2 = 940010,
  POS3 = 940011,
}

/**
 * Texts such as `sap_id` and `fax` refuse null, so an unknown value has to be saved as ''. The
 * default 0 of `ocf_account_type_3_id` matches no member of the enums above.
 */
export const accounts = syncableTable(
  'accounts',
  {
    name: text().notNull(),
    name2: text(),
    type_id: integer(),
    sub_type_id: integer(),
    ocf_account_type_3_id: integer().default(0),
    industry_id: integer().notNull(),
    status_id: integer().notNull(),
    approval_status_id: integer().notNull(),
    parent_id: integer(),
    sap_id: text().notNull(),
    external_id: text(),
    axaptaid: text().notNull(),
    general_email: text().notNull(),
    general_phone: text().notNull(),
    fax: text().notNull(),
    website: text().notNull(),
    searchterm: text().notNull(),
    vat_number: text().notNull(),
    visit_frequency_id: integer(),
    primary_nrv_brand_id: integer(),
    total_sales_last_year: real(),
    total_sales_last_year_currency_id: integer(),
    ytd_sales: real(),
    lytd_sales: real(),
    mtd_sales: real(),
    lymtd_sales: real(),
    ytd_forecasted_sales: real(),
    mtd_forecasted_sales: real(),
    is_dormant: integer(),
    is_focus_customer: integer(),
    activity_radius: real(),
    paints_share: real(),
    total_store_m2: integer(),
    primary_address: text(),
    primary_address_lat: text(),
    primary_address_lon: text(),
    is_wholesaler: integer(),
    store_type_id: integer(),
    remarks: text(),
    smd_id: text(),
    parent_name: text(),
    engagement_target: integer().default(0),
    is_prospect: integer(),
    specifier_local_segmentation_three_id: integer(),
    currency_id: integer(),
    credit_limit: integer(),
    amount_credit_status: integer(),
    region_of_sales_id: integer(),
    route: text(),
  },
  ['name'],
);

/** A customer, store, prospect, distributor or ship-to account. */
export class Account extends entity(accounts) {
  /** Position of the main address: there only when a read joined it as `address`. */
  declare address_lat?: string | null;
  /**
   * `declare` only gives the type and creates no field, so a missing join leaves the property
   * absent and constructing an account cannot reset a joined value.
   */
  declare address_lon?: string | null;
  declare address_cn_lat?: string | null;
  declare address_cn_lon?: string | null;
  /** Texts of its standard-list items: there only when a read joined them. */
  declare account_type_value?: string | null;
  declare subtype_value?: string | null;
  declare status_value?: string | null;
  declare approval_status_value?: string | null;
  declare primary_nrv_brand_value?: string | null;
  declare ocf_account_type_3_i18n_key?: string | null;
  declare specifier_local_segmentation_three_i18n_key?: string | null;
  declare store_type_i18n_key?: string | null;
  declare currency_i18n_key?: string | null;

  /**
   * Tests the same complete pairs in the same order as `address_longitude`, so both come from one
   * datum. With `address_cn_lat` '52.2' but an empty `address_cn_lon`, both getters fall back to
   * the plain pair; without a complete pair both give null.
   */
  get address_latitude(): string | null {
    return this.hasCnPosition ? this.address_cn_lat! : this.hasPosition ? this.address_lat! : null;
  }

  get address_longitude(): string | null {
    return this.hasCnPosition ? this.address_cn_lon! : this.hasPosition ? this.address_lon! : null;
  }

  /**
   * True exactly when both coordinate getters give a value. Only presence is tested, not whether
   * the numbers lie in range.
   */
  get has_valid_location(): boolean {
    return this.hasCnPosition || this.hasPosition;
  }

  /**
   * An empty `name` gives way to `name2`, and '' is the last resort, so callers never get null.
   */
  get account_name(): string {
    return this.name || this.name2 || '';
  }

  /** The second line of the name; empty when the first one shows it already. */
  get account_name2(): string | null {
    // A null `name2` never equals the string from `account_name`, so it is passed on as null.
    return this.account_name === this.name2 ? '' : this.name2;
  }

  /**
   * The filter drops a null or empty second line, so no space trails. 'Paint' and 'North' give
   * 'Paint North'; '' and 'North' give 'North' once.
   */
  get account_full_name(): string {
    return [this.account_name, this.account_name2].filter(Boolean).join(' ');
  }

  /**
   * The coordinates are texts, so '0' counts as present while '' and null do not.
   */
  private get hasPosition(): boolean {
    return !!this.address_lat && !!this.address_lon;
  }

  private get hasCnPosition(): boolean {
    return !!this.address_cn_lat && !!this.address_cn_lon;
  }
}
