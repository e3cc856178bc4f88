/*
 * Turns stored visits into calendar entries in the user's wall time.
 */
import type { CalendarVisit } from '../../../services/visits/visit.service';
import { rememberWallTimes } from '../../../shared/pipes/wall-time';
import type { CalendarEvent } from '../../../shared/ui/calendar-days';

/** Times as the user's clock shows them. */
export type ShownVisit = CalendarEvent & Pick<CalendarVisit, 'uuid' | 'owner_id' | 'status_id' | 'location'>;

/**
 * Fields not named here pass through unchanged. An empty or missing subject becomes "N/A", and a
 * null or 0 all-day mark becomes false.
 */
export function shownVisits(visits: CalendarVisit[]): ShownVisit[] {
  // One converter serves the whole list, for starts and ends alike.
  const wallTime = rememberWallTimes();
  return visits.map(({ subject, start, end, is_all_day_event, ...visit }) => ({
    ...visit,
    title: subject || 'N/A',
    start: wallTime(start),
    end: wallTime(end),
    allDay: !!is_all_day_event,
  }));
}
