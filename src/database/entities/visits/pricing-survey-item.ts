import { integer, real } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const pricingSurveyItems = syncableTable(
  'pricing_survey_items',
  {
    pricing_survey_id: integer(),
    product_id: integer(),
    price_in_store: real(),
    price_in_store_currency_id: integer(),
  },
  ['pricing_survey_id'],
);

/** One product line of a pricing survey. */
export class PricingSurveyItem extends entity(pricingSurveyItems) {
  declare product_name?: string | null;
  declare product_native_name?: string | null;
  declare pricing_survey_taken_datetime?: string | null;
}
