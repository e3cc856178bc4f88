/*
 * Checks what the seed puts into a back end: options that exist, rows that fit their tables, the
 * states and kinds that must occur, and dates that match the clock. Most cases read one back end
 * with a fixed clock; those that need another clock, seed or an empty start make their own. Rows
 * are read straight from its data, and only the last case goes through calls.
 */
import { readFileSync } from 'node:fs';
import { getTableName } from 'drizzle-orm';
import { describe, expect, it } from 'vitest';
import { AccountType3 } from '../../src/database/entities/accounts/account';
import { CampaignStatus } from '../../src/database/entities/campaigns/campaign';
import { ContactUsage } from '../../src/database/entities/contacts/contact';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import { ENTITY_CLASSES } from '../../src/database/tables';
import { createBackend } from '../backend';
import { callerOf, listOf } from '../caller';
import { INDIA } from './regions';
import { STANDARD_LISTS } from './standard-lists';
import { standardListTexts } from './standard-list-texts';

/**
 * Months count from zero, so this is the start of 1 May 2024 in UTC, a Wednesday. The case about
 * the opening of plans spells the same day as text, so the two change together.
 */
const NOW = Date.UTC(2024, 4, 1);
/** Tables whose options must all be in the lists. */
const TABLES = [
  ...['accounts', 'addresses', 'contacts', 'tasks', 'projects', 'account_relationships', 'teammembers'],
  ...['visits', 'attendees', 'visit_plans', 'opportunities', 'direct_orders', 'calendar_events', 'specifications'],
];

/** Columns that hold an option of a standard list, by how they end. */
const OPTIONS =
  /^(type|sub_type|ocf_account_type_3|industry|status|approval_status|visit_frequency|primary_nrv_brand|store_type|currency|region_of_sales|country|language|role|management_level|category|priority|duration|funding)_id$/;

describe('generated rows', () => {
  // Made while the cases are collected, not in a hook, since the table of the "hold" cases below
  // reads its rows at that time.
  const backend = createBackend({ now: () => NOW });
  const listed = STANDARD_LISTS.flatMap(({ items }) => items.map(({ id }) => id));
  // Contact types are the one kind of option that no list offers.
  const options = new Set([...listed, ContactUsage.TYPE_EMAIL]);

  it.each(TABLES)('of %s name options that there are', (table) => {
    const rows = backend.data.rows(table);
    // Without this an empty table would pass, as the loop below would have nothing to check.
    expect(rows.length).toBeGreaterThan(20);
    for (const row of rows) {
      for (const [column, value] of Object.entries(row)) {
        // The pattern covers the whole name of the column, so type_id is checked, while phase_id
        // and type_ids are not. Null means that no option was chosen, and passes.
        if (OPTIONS.test(column) && value !== null) expect(options, `${column} ${value}`).toContain(value);
      }
    }
  });

  it('fit the declared tables', () => {
    const filled = ENTITY_CLASSES.map(({ table }) => getTableName(table)).filter(
      (name) => backend.data.has(name) && backend.data.rows(name).length,
    );
    expect(filled.length).toBeGreaterThan(50);
    for (const name of filled) {
      const table = backend.data.table(name);
      // Accepting a row must give back an equal one, so a value that gets changed or dropped on
      // the way in shows here.
      for (const row of table.rows()) expect(table.accept(row, true), name).toEqual(row);
    }
  });

  // The different values of a column in the rows that match all of `by`. They are sorted as text,
  // which is the order of numbers only while all have the same number of digits, as 650001 to
  // 650014 have.
  const valuesOf = (table: string, column: string, by: object = {}) => {
    const rows = backend.data
      .rows(table)
      .filter((row) => Object.entries(by).every(([name, value]) => row[name] === value));
    return [...new Set(rows.map((row) => row[column]))].sort();
  };
  // The lists must be equal, so an unexpected state fails as much as an absent one. The 14
  // question types run from 650001 to 650014.
  it.each<[string, unknown[], unknown[]]>([
    ['a plan in each state, by month', valuesOf('visit_plans', 'approval_status_id', { owner_id: 1022 }), [590001, 590002, 590003, 590004]], // prettier-ignore
    ['a plan in each state, by week', valuesOf('visit_plans', 'approval_status_id', { owner_id: 1021 }), [590001, 590002, 590003, 590004]], // prettier-ignore
    ['orders in each state', valuesOf('direct_orders', 'approval_status_id', { owner_id: 1013 }), [590001, 590002, 590003, 590004, 590005]], // prettier-ignore
    ['specifications in each state', valuesOf('specifications', 'approval_status_id', { owner_id: 1018 }), [590001, 590002, 590003, 590004]], // prettier-ignore
    ['questions of every type', valuesOf('survey_questions', 'type_id'), Array.from({ length: 14 }, (_, place) => 650001 + place)], // prettier-ignore
    ['opportunities in every phase', valuesOf('opportunities', 'phase_id'), Array.from({ length: 7 }, (_, place) => 7210001 + place)], // prettier-ignore
    ['campaigns in every state', valuesOf('campaigns', 'status_id'), [5600001, 5600002, 5600003, 5600004]],
    ['promotions of every kind', valuesOf('campaigns', 'promotion_type_id', { type_id: 5700010 }), [11000001, 11000002, 11000003]], // prettier-ignore
  ])('hold %s', (_, found, expected) => expect(found).toEqual(expected));

  it('give every store a position, a main contact and a survey of its type, but for one each that lacks it', () => {
    const { data } = backend;
    const types = new Set(data.rows('surveys').flatMap((row) => (row['sfa_store_types_ids'] as number[] | null) ?? []));
    const stores = data.table('accounts').where('ocf_account_type_3_id', AccountType3.SSO);
    // Names the first thing that a store lacks, and adds nothing for one that has all. A store
    // without a main address is thus counted once, and not for its position too.
    const lacking = stores.flatMap(({ id, store_type_id }) => {
      const address = data.table('addresses').where('account_id', id).find((row) => row['main_address'] === 1); // prettier-ignore
      const contacts = data.table('contacts').where('account_id', id);
      if (!address) return 'address';
      if (!address['lat']) return 'position';
      if (!contacts.some((row) => row['account_main_contact'])) return 'contact';
      return types.has(store_type_id as number) ? [] : 'survey';
    });
    // Exactly one store for each gap: a second one without a position would make the list five
    // long. The gaps are made by unusualStores in store-round.ts.
    expect([stores.length > 100, lacking.sort()]).toEqual([true, ['address', 'contact', 'position', 'survey']]);
  });

  it('put the visits of plans at noon', () => {
    const events = backend.data.rows('visits').filter((visit) => visit['visit_plan_id'])
      .flatMap(({ id }) => backend.data.table('calendar_events').where('eventable_id', id)); // prettier-ignore
    expect(events.length).toBeGreaterThan(100);
    expect(events.filter((event) => !String(event['start']).endsWith(' 12:00:00'))).toEqual([]);
  });

  it('have visits on the day on which a plan opens', () => {
    const { data } = backend;
    const today = '2024-05-01';
    const empty = data.rows('visit_plans').filter((plan) => {
      const [start, end] = [plan['start_date'], plan['end_date']].map(String);
      // A plan that runs today opens today, any other on its first day. Dates as "YYYY-MM-DD"
      // compare as text in the order of time, so a plan from 2024-04-29 to 2024-05-03 opens on
      // 2024-05-01.
      const opening = start <= today && today <= end ? today : start;
      const visits = data.table('visits').where('visit_plan_id', plan.id);
      const events = visits.flatMap(({ id }) => data.table('calendar_events').where('eventable_id', id));
      return !events.some((event) => String(event['start']).startsWith(opening));
    });
    expect(empty.map((plan) => plan['name'])).toEqual([]);
  });

  it('give planners a visit of each kind on their own day, where every running campaign is aimed', () => {
    // In India tomorrow has begun.
    const { data } = createBackend({ now: () => Date.UTC(2024, 4, 1, 19), largestPortfolio: 20 });
    const events = data.rows('calendar_events').filter((event) => event['owner_id'] === 1022);
    const times = events.map(({ start, end, is_all_day_event }) => [start, end, is_all_day_event]);
    // India is 5:30 ahead of UTC, so the clock stands at 00:30 on 2 May there. The visits start at
    // 09:00 and 14:00 local time, and the all-day one lasts from midnight to midnight, which in
    // UTC begins on 1 May at 18:30.
    expect(times).toEqual(
      expect.arrayContaining([
        ['2024-05-02 03:30:00', '2024-05-02 04:30:00', 0],
        ['2024-05-02 08:30:00', '2024-05-02 09:30:00', 0],
        ['2024-05-01 18:30:00', '2024-05-02 18:30:00', 1],
      ]),
    );
    const open = data.table('visits').where('status_id', VisitStatus.IN_PROGRESS).find((row) => row['owner_id'] === 1022)!; // prettier-ignore
    expect(open['checkin_datetime']).toBe('2024-04-30 19:00:00');
    const running = data.table('campaigns').where('status_id', CampaignStatus.ACTIVE).filter((row) => row['country_id'] === INDIA.country); // prettier-ignore
    const aims = data.table('campaign_targets').where('targetable_id', open['account_id']).map((row) => row['campaign_id']); // prettier-ignore
    expect(aims).toEqual(expect.arrayContaining(running.map(({ id }) => id)));
  });

  it('are the same for the same seed', () => {
    const names = (seed: number) =>
      createBackend({ now: () => NOW, seed })
        .data.rows('accounts')
        .map((row) => row['name']);
    // The shared back end was made without a seed, which counts as 1.
    expect(names(1)).toEqual(backend.data.rows('accounts').map((row) => row['name']));
    expect(names(2)).not.toEqual(names(1));
  });
});

describe('standard lists', () => {
  it('give each option an id of its own, since the app finds options by id alone', () => {
    const ids = STANDARD_LISTS.flatMap(({ items }) => items.map(({ id }) => id));
    // indexOf finds the first place of an id, so only repeats are left: ids 5, 6, 5 would give
    // [5].
    expect(ids.filter((id, place) => ids.indexOf(id) !== place)).toEqual([]);
  });

  it('have their English texts in the translation file (scripts/standard-list-texts.ts writes them)', () => {
    // The path is relative to the working directory, so the tests have to be started at the root
    // of the project.
    const texts = JSON.parse(readFileSync('public/assets/i18n/en.json', 'utf8'));
    expect(texts.stdlistitems).toEqual(standardListTexts());
  });

  it('travel in the form of each back end', async () => {
    const call = callerOf(createBackend({ empty: true }), 'rep.quorvane');
    const { body } = await call('GET standard-list-options');
    const visits = body.data.find((list: { name: string }) => list.name === 'SelectionVisitsStatus');
    expect(visits.options['350003']).toBe('Completed');
    const filter = { where: { or: [{ name: 'case_source' }, { name: 'case_symptom_level_1' }] } };
    const lists = (await call(listOf('/lists/api/v1/stdlists', { filter }))).body.data;
    // The filter names case_source first and the answer has it last, so the order is not that of
    // the question. It is not by name either.
    expect(lists.map((list: { name: string }) => list.name)).toEqual(['case_symptom_level_1', 'case_source']);
  });
});
