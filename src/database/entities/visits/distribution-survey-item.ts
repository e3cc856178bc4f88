import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const distributionSurveyItems = syncableTable(
  'distribution_survey_items',
  {
    distribution_survey_id: integer(),
    product_id: integer(),
    quantity: integer(),
  },
  ['distribution_survey_id'],
);

/** One product line of a distribution survey. */
export class DistributionSurveyItem extends entity(distributionSurveyItems) {
  declare product_name?: string | null;
  declare product_native_name?: string | null;
  declare distribution_survey_taken_datetime?: string | null;
}
