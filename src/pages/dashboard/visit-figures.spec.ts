import { expect, it } from 'vitest';
import { VisitStatus } from '../../database/entities/visits/visit';
import { periodOf, plannedFor, visitFigures } from './visit-figures';

it('count the visits of plans that are not called off, and those of a day by its noon', () => {
  const { PLANNED, IN_PROGRESS, COMPLETED, CANCELED } = VisitStatus;
  const visits = [PLANNED, IN_PROGRESS, COMPLETED, CANCELED, null].map((status_id, i) => ({
    uuid: String(i),
    status_id,
    start: '2024-05-15 12:00:00',
  }));
  const elsewhere = ['2024-05-15 12:30:00', '2024-05-16 12:00:00'].map((start) => ({ ...visits[0], start }));
  expect(visitFigures([...visits, ...elsewhere])).toEqual({ totalAmount: 5, complete: 1 });
  expect(visitFigures(plannedFor('2024-05-15', [...visits, ...elsewhere]))).toEqual({ totalAmount: 3, complete: 1 });
  expect(visitFigures([])).toEqual({ totalAmount: 0, complete: 0 });
});

it('a week may begin in the month before', () => {
  expect(periodOf('2024-05-01', 'week')).toEqual(['2024-04-28 00:00:00', '2024-05-04 23:59:59']);
  expect(periodOf('2024-05-01', 'month')).toEqual(['2024-05-01 00:00:00', '2024-05-31 23:59:59']);
});
