import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const workdayInformation = syncableTable('workday_information', {
  /** In local time, as `end_datetime` is: the screens write and look up both so. */
  start_datetime: text(),
  start_mileage: integer(),
  start_notes: text(),
  end_datetime: text(),
  end_mileage: integer(),
  end_notes: text(),
});

/** One working day of a user: start and end time, car mileage and notes. */
export class WorkdayInformation extends entity(workdayInformation) {}
