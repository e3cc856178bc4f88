import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const assortmentPlans = syncableTable('assortment_plans', {
  unit_type_id: integer(),
  total_volume: integer(),
  total_value: integer(),
  month: integer(),
  year: integer(),
  account_id: integer(),
});

/** The planned volume and value of an account for one month. */
export class AssortmentPlan extends entity(assortmentPlans) {
  declare unit_type_name?: string | null;
  declare month_value?: string | null;

  /** The name under which the standard-list picker stores the month. */
  get month_id(): number | null {
    return this.month;
  }

  set month_id(id: number | null) {
    this.month = id;
  }
}
