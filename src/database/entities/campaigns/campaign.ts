import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';

export enum CampaignStatus {
  ACTIVE = 5600001,
  INACTIVE = 5600002,
  PLANNED = 5600003,
  COMPLETED = 5600004,
}

export enum CampaignType {
  SALES_PROMO = 5700010,
}

/** What a sales promotion counts of the products that it asks for. */
export enum PromotionType {
  QUANTITY = 11000001,
  VOLUME = 11000002,
  VALUE = 11000003,
}

export const campaigns = syncableTable('campaigns', {
  name: text().notNull(),
  description: text(),
  start_date: text(),
  end_date: text(),
  status_id: integer().notNull(),
  type_id: integer().notNull(),
  objective: text(),
  conclusion: text(),
  pricelist_id: integer(),
  country_id: integer().notNull(),
  visibility_id: integer().notNull(),
  approval_status_id: integer().notNull(),
  brand_id: integer(),
  primary_nrv_brand_id: integer(),
  account_profile: text(),
  product_profile: text(),
  promotion_number_of_benefits: integer(),
  promotion_stack_limit: integer(),
  promotion_target: text(),
  promotion_type_id: integer(),
  /** Spelt as the back end spells it, as the two lists below are. */
  products_ids_stringfied: jsonText(),
  /** Each id is a text between asterisks, so that a search for "*12*" does not find 112. */
  accounts_ids_stringfied: jsonText(),
  stock_history_products_ids_stringfied: jsonText(),
});

/** A list of ids as the back end includes it in a campaign. */
type IncludedIds = { data?: (number | string)[] } | null | undefined;

/** A marketing or sales-promo campaign. */
export class Campaign extends entity(campaigns) {
  // The included lists are no columns: each fills its own, also when it is all that a record brings.

  set campaignProductIds(ids: IncludedIds) {
    if (ids?.data) this.products_ids_stringfied = JSON.stringify(ids.data);
  }

  set targetAccountIds(ids: IncludedIds) {
    if (ids?.data) this.accounts_ids_stringfied = JSON.stringify(ids.data.map((id) => `*${id}*`));
  }

  set campaignStockHistoryProductIds(ids: IncludedIds) {
    if (ids?.data) this.stock_history_products_ids_stringfied = JSON.stringify(ids.data);
  }
}
