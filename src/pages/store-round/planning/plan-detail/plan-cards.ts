import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import type { VisitPlan } from '../../../../database/entities/visits/visit-plan';
import type { RecordCard } from '../../../../shared/pages/record-field';

export function planCards(): RecordCard<VisitPlan>[] {
  const today = DateTimeHelper.localSqlDateString();
  const latest = dayjs.utc(today).add(2, 'year').format('YYYY-MM-DD');
  return [
    {
      fields: [
        { label: 'visitPlanDetail.form.name', name: 'name', wide: true },
        {
          label: 'visitPlanning.startDate',
          name: 'start_date',
          kind: 'day',
          // One that has begun keeps its start.
          between: ({ start_date, end_date }) => ({
            min: start_date && start_date < today ? start_date : today,
            max: end_date,
          }),
        },
        {
          label: 'visitPlanning.endDate',
          name: 'end_date',
          kind: 'day',
          between: ({ start_date }) => ({ min: start_date, max: latest }),
        },
      ],
    },
  ];
}
