/*
 * Checks how AgendaService moves between weeks and over midnight, with a clock that each test sets
 * by hand. The zone is Amsterdam, so the day of the user and the day in UTC can differ.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clock } from '../../../../core/clock';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { AgendaService } from './agenda.service';

const now = vi.spyOn(clock, 'now');

beforeEach(() => DateTimeHelper.setDefaultTimezone('Europe/Amsterdam'));
afterEach(() => DateTimeHelper.setDefaultTimezone(null));

it('another week begins with its Monday', () => {
  now.mockReturnValue(Date.UTC(2024, 4, 10, 12));
  const agenda = new AgendaService();
  // The 10th is a Friday; its week runs from Sunday the 5th to Saturday the 11th.
  expect([agenda.week()[0], agenda.week()[6]]).toEqual(['2024-05-05', '2024-05-11']);
  agenda.moveWeeks(1);
  expect(agenda.day()).toBe('2024-05-13');
  // Counts from Monday the 13th, so two weeks back is the 29th of April.
  agenda.moveWeeks(-2);
  expect(agenda.day()).toBe('2024-04-29');
});

it('follows today over midnight, but leaves a day that was chosen', () => {
  // 23:30 on the 10th in Amsterdam.
  now.mockReturnValue(Date.UTC(2024, 4, 10, 21, 30));
  const agenda = new AgendaService();
  const chosen = new AgendaService();
  chosen.day.set('2024-05-09');
  // An hour later it is 00:30 on the 11th in Amsterdam, though still the 10th in UTC.
  now.mockReturnValue(Date.UTC(2024, 4, 10, 22, 30));
  for (const each of [agenda, chosen]) each.renewToday();
  expect([agenda.day(), agenda.isOver()]).toEqual(['2024-05-11', false]);
  expect([chosen.day(), chosen.isOver()]).toEqual(['2024-05-09', true]);
  chosen.showDay('2024-05-10');
  expect(chosen.isOver()).toBe(true);
});
