/*
 * Builds the card with name, start and end of a plan, where each date limits the other.
 */
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import type { VisitPlan } from '../../../../database/entities/visits/visit-plan';
import type { RecordCard } from '../../../../shared/pages/record-field';

export function planCards(): RecordCard<VisitPlan>[] {
  const today = DateTimeHelper.localSqlDateString();
  /** The earliest start that the screen has shown: one that was moved by a slip can be put back. */
  let earliest = today;
  const latest = dayjs.utc(today).add(2, 'year').format('YYYY-MM-DD');
  return [
    {
      fields: [
        { label: 'visitPlanDetail.form.name', name: 'name', wide: true },
        {
          label: 'visitPlanning.startDate',
          name: 'start_date',
          kind: 'day',
          // With today at 2024-05-10 and a stored start of 2024-05-06, the minimum drops to 05-06
          // and stays there after the start is moved to 05-08. It never rises again for these
          // cards.
          between: ({ start_date, end_date }) => {
            if (start_date && start_date < earliest) earliest = start_date;
            return { min: earliest, max: end_date };
          },
        },
        {
          label: 'visitPlanning.endDate',
          name: 'end_date',
          kind: 'day',
          // The upper limit counts from today, not from the start.
          between: ({ start_date }) => ({ min: start_date, max: latest }),
        },
      ],
    },
  ];
}
