import { VisitStatus } from '../../src/database/entities/visits/visit';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';
import { visit } from './visits';

/** Visits outside any plan, from some weeks ago to some weeks ahead. */
export function agenda(rows: NewRows, owner: number, accounts: NewRow[], campaign?: NewRow): NewRow[] {
  const workdays = [-5, -3, -2, -1, 0, 1, 2].flatMap((week) => rows.time.week(week).workdays);
  const days = [...new Set([...workdays, rows.time.day(0)])].sort();
  return days.flatMap((day, place) =>
    [8, 13].map((hour, turn) => {
      const account = accounts[(place * 2 + turn) % accounts.length];
      const isCanceled = place % 9 === 4 && turn === 1;
      return visit(
        rows,
        { day, hour, account, owner },
        {
          primary_campaign_id: turn === 0 ? (campaign?.id ?? null) : null,
          ...(isCanceled && { status_id: VisitStatus.CANCELED, rejection_reason_id: 370002 }),
        },
      );
    }),
  );
}
