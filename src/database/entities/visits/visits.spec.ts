/*
 * Pins down what the visit entities work out from a record and what their tables make of it. The
 * first suites build entities straight from plain records and compare their properties, without a
 * database. The last one opens a new connection before each test and goes through `LocalTable`, so
 * that column types and constraints take part as well.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { MemoryConnection } from '../../../../testing/memory-connection';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { LocalTable } from '../../local-table';
import { Attendee } from './attendee';
import { CalendarEvent } from './calendar-event';
import { Visit, VisitStatus } from './visit';
import { VisitCampaign } from './visit-campaign';
import { VisitPlanTemplate } from './visit-plan-template';
import { VisitSurvey } from './visit-survey';

describe('Visit', () => {
  // 'N/A', an empty text and the zero date count as no time. The automatic mark is enough for a
  // checkout without a time, and a checkout does not imply a check-in.
  it.each([
    [{ checkin_datetime: '2024-03-01 08:00:00' }, true, false],
    [{ checkin_datetime: 'N/A', checkout_datetime: 'N/A' }, false, false],
    [{ checkin_datetime: '', checkout_datetime: null, checked_out_automatically: 0 }, false, false],
    [{ checkin_datetime: '2024-03-01 08:00:00', checkout_datetime: '0000-00-00 00:00:00' }, true, false],
    [{ checkout_datetime: '2024-03-01 09:00:00' }, false, true],
    [{ checkout_datetime: null, checked_out_automatically: 1 }, false, true],
  ])('%j: checked in %s, checked out %s', (record, is_checkin_done, is_checkout_done) => {
    const visit = new Visit(record);
    expect([visit.is_checkin_done, visit.is_checkout_done]).toEqual([is_checkin_done, is_checkout_done]);
  });

  it('is deleted by its owner alone, and not once it is completed or rejected', () => {
    const statuses = [350001, 350002, 350003, 350004, 350005, 350006];
    const deletable = (userId: number) =>
      statuses.filter((status_id) => new Visit({ owner_id: 4, status_id }).canDelete(userId));
    const { PLANNED, IN_PROGRESS, CANCELED, DRAFT } = VisitStatus;
    // `filter` keeps the ascending order of the ids, so the names have to stand in that order too.
    expect(deletable(4)).toEqual([PLANNED, IN_PROGRESS, CANCELED, DRAFT]);
    expect(deletable(5)).toEqual([]);
  });
});

describe('CalendarEvent and Attendee', () => {
  // This zone is two hours ahead of UTC all year, so 10:00 local must become 08:00. The setting is
  // shared, hence the reset after each test.
  beforeEach(() => DateTimeHelper.setDefaultTimezone('Africa/Johannesburg'));
  afterEach(() => DateTimeHelper.setDefaultTimezone(null));

  it('take records that name the visit, the user and local times', () => {
    const event = new CalendarEvent({
      visit_id: 7,
      visit_uuid: 'v',
      start_local: '2024-03-01 10:00:00',
      end_local: '',
    });
    // An empty end stays empty instead of being converted.
    expect(event).toMatchObject({ eventable_id: 7, eventable_uuid: 'v', start: '2024-03-01 08:00:00', end: '' });
    expect(event).toMatchObject({ visit_id: 7, visit_uuid: 'v', start_local: '2024-03-01 10:00:00', end_local: '' });
    const attendee = new Attendee({ visit_id: 7, user_id: 4 });
    expect(attendee).toMatchObject({ targetable_id: 7, attendable_id: 4, visit_id: 7, user_id: 4 });
  });
});

describe('VisitPlanTemplate', () => {
  // Account 6 stands on two days but counts once, which gives two stores. Day 3 has no accounts
  // and so is no working day.
  const week = [
    { weekday: 1, account_ids: [5, 6] },
    { weekday: 2, account_ids: [6] },
    { weekday: 3, account_ids: [] },
  ];

  it.each([
    [{ weekdays: week }, week, 2, [1, 2]],
    [{ details: null }, null, 0, []],
    [{ details: '' }, null, 0, []],
  ])('%j', (record, weekdays, store_amount, working_days) => {
    expect(new VisitPlanTemplate(record)).toMatchObject({ weekdays, store_amount, working_days });
  });
});

describe('visit tables', () => {
  let connection: MemoryConnection;

  beforeEach(async () => {
    connection = await MemoryConnection.open();
  });

  it('keep the activity types as one JSON list, for new and for known visits', async () => {
    const visits = new LocalTable(connection, Visit, 'visit');
    const [{ uuid }] = await visits.save([{ activity_type_ids: [3, 7] }]);
    const stored = async () => (await visits.findOne({ uuid }))!.activity_type_ids;
    expect(await stored()).toBe('[3,7]');
    // Each round saves the same uuid and so changes a known row. A list becomes JSON, a text is
    // not encoded a second time, and null stays distinct from the empty list.
    for (const [given, kept] of [
      [[], '[]'],
      [[4], '[4]'],
      ['[4,5]', '[4,5]'],
      [null, null],
    ]) {
      await visits.save([{ uuid, activity_type_ids: given }]);
      expect(await stored()).toBe(kept);
    }
  });

  it('link a visit to a survey once, to a campaign however often', async () => {
    const surveys = new LocalTable(connection, VisitSurvey, 'visit_survey');
    const campaigns = new LocalTable(connection, VisitCampaign, 'visit_campaign');
    await surveys.save([
      { visit_id: 7, survey_id: 1 },
      { visit_id: 7, survey_id: 2 },
    ]);
    // The pair has to be unique, not the visit alone: surveys 1 and 2 of visit 7 were both
    // accepted above.
    await expect(surveys.save([{ visit_id: 7, survey_id: 1 }])).rejects.toThrow('UNIQUE');
    expect((await surveys.find({})).map(({ id }) => id)).toEqual([1, 2]);
    await campaigns.save([
      { visit_id: 7, campaign_id: 1 },
      { visit_id: 7, campaign_id: 1 },
    ]);
    expect(await campaigns.count(null)).toBe(2);
  });
});
