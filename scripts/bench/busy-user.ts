/*
 * Posts a month of planned visits for one owner straight to the control rows of the back end,
 * without the app. Each visit is spread over the owner's existing accounts in turn and gets a
 * calendar event that refers to it. The requests go one after the other, because an event needs
 * the id and uuid that the answer to its visit brings.
 */
import type { APIRequestContext } from '@playwright/test';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import { modelType } from '../../src/services/system/model-type';

const VISITS_A_MONTH = 2000;
export const VISITS_TODAY = 90;

/** Fills the month of a user, before he logs in. */
export async function addVisits(request: APIRequestContext, address: string, owner: number): Promise<void> {
  const rows = `${address}/backends/control/rows`;
  const add = async (table: string, data: object) => (await request.post(`${rows}/${table}`, { data })).json();
  const accounts = await (await request.get(`${rows}/accounts`, { params: { owner_id: owner } })).json();
  const today = new Date();
  const year = today.getUTCFullYear();
  const month = today.getUTCMonth();
  // Day 0 of the next month is the last of this one: in a month of 30 days this gives 30.
  const count = new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
  const others = Array.from({ length: count }, (_, i) => i + 1).filter((day) => day !== today.getUTCDate());
  for (let i = 0; i < VISITS_A_MONTH; i++) {
    // The first 90 visits fall on today, the other 1,910 go round the remaining days of the month.
    const day = i < VISITS_TODAY ? today.getUTCDate() : others[i % others.length];
    const at = (hour: number) =>
      new Date(Date.UTC(year, month, day, hour)).toISOString().slice(0, 19).replace('T', ' ');
    const account = accounts[i % accounts.length];
    const visit = await add('visits', { owner_id: owner, account_id: account.id, status_id: VisitStatus.PLANNED });
    const eventable = { eventable_type: modelType('Visit'), eventable_id: visit.id, eventable_uuid: visit.uuid };
    // Starts run from 7 to 16 o'clock UTC, so an event ends by 17 and stays within its day.
    const hour = 7 + (i % 10);
    await add('calendar_events', {
      ...{ ...eventable, owner_id: owner, subject: account.name, location: account.primary_address },
      ...{ start: at(hour), end: at(hour + 1), is_all_day_event: 0 },
    });
  }
}
