/*
 * Spreads visits of one representative over the workdays around today. `agenda` collects the dates
 * and hands each one to a `Day` function, which adds that day's visits to the rows and returns
 * them. The caller chooses the function for today, while the other dates use `usualDay`.
 */
import { VisitStatus } from '../../src/database/entities/visits/visit';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';
import { hourOf, visit } from './visits';

interface Work {
  owner: number;
  accounts: NewRow[];
  campaign: NewRow;
}

type Day = (rows: NewRows, work: Work, day: string, place: number) => NewRow[];

/** Visits outside any plan, from some weeks ago to some weeks ahead. */
export function agenda(rows: NewRows, work: Work, today: Day): NewRow[] {
  const now = rows.time.day(0);
  const workdays = [-5, -3, -2, -1, 0, 1, 2].flatMap((week) => rows.time.week(week).workdays);
  // Today is added by hand because it may fall on a weekend, and the set drops it again when it is
  // a workday. Sorting makes `place` count the days in order of date.
  const days = [...new Set([...workdays, now])].sort();
  return days.flatMap((day, place) => (day === now ? today : usualDay)(rows, work, day, place));
}

/**
 * Neighbouring days move on by two accounts and start over at the end: with ten accounts, place 0
 * visits 0 and 1, place 4 visits 8 and 9, and place 5 is back at 0 and 1. The afternoon visits at
 * places 4, 13, 22 and so on are canceled.
 */
export const usualDay: Day = (rows, { owner, accounts, campaign }, day, place) =>
  [8, 13].map((hour, turn) => {
    const account = accounts[(place * 2 + turn) % accounts.length];
    const isCanceled = place % 9 === 4 && turn === 1;
    return visit(
      rows,
      { ...hourOf(day, hour), account, owner },
      {
        primary_campaign_id: turn === 0 ? campaign.id : null,
        ...(isCanceled && { status_id: VisitStatus.CANCELED, rejection_reason_id: 370002 }),
      },
    );
  });

/** Two visits to begin with, one for the whole day, and one still open since yesterday, all at the first customers. */
export const everyKind: Day = (rows, { owner, accounts, campaign }, day) => {
  const { time } = rows;
  // `time.day` counts backwards, so 1 is yesterday and -1 is tomorrow.
  const [yesterday, tomorrow] = [time.day(1), time.day(-1)];
  // Prospects are left out. The visits below use places 0 to 3, so at least four other accounts
  // are needed.
  const customers = accounts.filter((account) => !account['is_prospect']);
  const add = (place: number, start: string, end: string, values: object = {}, isWholeDay = false) =>
    visit(
      rows,
      { account: customers[place], owner, start, end, is_all_day_event: isWholeDay ? 1 : 0 },
      { status_id: VisitStatus.PLANNED, primary_campaign_id: campaign.id, ...values },
    );
  return [
    add(0, time.at(day, '09:00:00'), time.at(day, '10:00:00')),
    add(1, time.at(day, '14:00:00'), time.at(day, '15:00:00')),
    add(2, time.at(day, '00:00:00'), time.at(tomorrow, '00:00:00'), {}, true),
    // A full day ago is yesterday in every time zone.
    add(3, time.at(yesterday, '14:00:00'), time.at(yesterday, '15:00:00'), {
      status_id: VisitStatus.IN_PROGRESS,
      checkin_datetime: time.ago(1),
    }),
  ];
};
