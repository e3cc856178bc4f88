import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const pricingSurveys = syncableTable('pricing_surveys', {
  taken_datetime: text(),
  /** Spelt as the back end spells it, as `desription` is. */
  status_is: integer(),
  pricelist_id: integer(),
  desription: text(),
  visit_id: integer(),
});

/** A pricing survey taken during a visit; its items list products with the prices seen in the store. */
export class PricingSurvey extends entity(pricingSurveys) {}
