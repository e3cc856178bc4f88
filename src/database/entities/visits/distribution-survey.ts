import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const distributionSurveys = syncableTable('distribution_surveys', {
  taken_datetime: text(),
  /** Spelt as the back end spells it, as `desription` is. */
  status_is: integer(),
  pricelist_id: integer(),
  desription: text(),
  visit_id: integer(),
});

/** A distribution survey taken during a visit; its items list products with quantities. */
export class DistributionSurvey extends entity(distributionSurveys) {}
