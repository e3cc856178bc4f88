/*
 * Defines the columns for a list of templates: the name, the weekdays with visits and the number
 * of stores.
 */
import { DateTimeHelper } from '../../../core/date-time-helper';
import type { VisitPlanTemplate } from '../../../database/entities/visits/visit-plan-template';
import type { ListColumn } from '../../../shared/lists/list-column';

/** The name of a weekday, 1 Monday to 7 Sunday: the year 2024 began with a Monday. */
export const weekdayName = (weekday: number, format = 'ddd'): string =>
  DateTimeHelper.formatSqlDateString({ format, sqlDatetime: `2024-01-0${weekday}` });

export const TEMPLATE_COLUMNS: ListColumn<VisitPlanTemplate>[] = [
  { label: 'templateList.name', width: 4, value: ({ name }) => name || '–' },
  {
    label: 'templateList.days',
    width: 4,
    // For the days 1 and 6 the dates 2024-01-01 and 2024-01-06 are formatted, which gives the
    // short names of Monday and Saturday with a blank between them.
    value: ({ working_days }) => working_days.map((day) => weekdayName(day)).join(' '),
    phone: 'detail',
  },
  { label: 'templateList.stores', width: 1, value: ({ store_amount }) => store_amount, phone: 'end' },
];
