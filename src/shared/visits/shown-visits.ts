import type { CalendarVisit } from '../../services/visits/visit-lists.service';
import { toWallTime } from '../pipes/wall-time';
import type { CalendarEvent } from '../ui/calendar-days';

/** Times as the user's clock shows them. */
export type ShownVisit = CalendarEvent & Pick<CalendarVisit, 'uuid' | 'owner_id' | 'status_id' | 'location'>;

/** Visits as a calendar takes them. */
export function shownVisits(visits: CalendarVisit[]): ShownVisit[] {
  // Thousands of visits share a few hundred times, and each conversion costs.
  const wallTimes = new Map<string, string>();
  const wallTime = (stored: string | null) => {
    const time = stored ?? '';
    if (!wallTimes.has(time)) wallTimes.set(time, toWallTime(time));
    return wallTimes.get(time)!;
  };
  // Each value by its name: to copy the rest of thousands of objects takes several times as long.
  return visits.map(({ uuid, owner_id, status_id, location, subject, start, end, is_all_day_event }) => ({
    uuid,
    owner_id,
    status_id,
    location,
    title: subject || 'N/A',
    start: wallTime(start),
    end: wallTime(end),
    allDay: !!is_all_day_event,
  }));
}
