import { describe, expect, it } from 'vitest';
import type { Values } from '../database/row-notes';
import { OpportunityStatus } from '../database/entities/opportunities/opportunity';
import { VisitStatus } from '../database/entities/visits/visit';
import { entityClassOf } from '../database/tables';
import { joinTexts } from './join-texts';
import { mergeRow } from './merge-row';

const { PLANNED, IN_PROGRESS, COMPLETED } = VisitStatus;
const [EARLIER, LATER] = ['2024-05-01 10:00:00', '2024-05-01 11:00:00'];
const [FRONT, DOOR, ROOF, WALL, SIGN] = Array.from({ length: 5 }, () => crypto.randomUUID());

interface Case {
  what: string;
  table: string;
  base: Values;
  /** What each side has changed. */
  here: Values;
  there: Values;
  writtenThere?: string;
  becomes: Values;
  isOverruled?: boolean;
}

const CASES: Case[] = [
  {
    what: 'keeps what each side has changed alone, and of what both have changed that of the row written later',
    table: 'direct_orders',
    base: { logistics_notes: '', customer_reference: '', customer_support_notes: '' },
    here: { logistics_notes: 'Mine', customer_reference: 'Mine' },
    there: { logistics_notes: 'Theirs', customer_support_notes: 'Theirs' },
    writtenThere: LATER,
    becomes: { logistics_notes: 'Theirs', customer_reference: 'Mine', customer_support_notes: 'Theirs' },
  },
  {
    what: 'keeps a deal won that this device, with an old copy, describes',
    table: 'opportunities',
    base: { status_id: OpportunityStatus.OPEN, close_reason_id: null, description: '' },
    here: { description: 'Roof too' },
    there: { status_id: OpportunityStatus.CLOSED_AS_WON, close_reason_id: 5 },
    becomes: { status_id: OpportunityStatus.CLOSED_AS_WON, close_reason_id: 5, description: 'Roof too' },
  },
  {
    what: 'keeps a visit carried out whose address the office corrects afterwards',
    table: 'visits',
    base: { status_id: PLANNED, checkin_datetime: null, location: 'Old' },
    here: { status_id: COMPLETED, checkin_datetime: EARLIER },
    there: { location: 'New' },
    writtenThere: LATER,
    becomes: { status_id: COMPLETED, checkin_datetime: EARLIER, location: 'New' },
  },
  {
    what: 'lets a later check-in give way to a visit that was carried out',
    table: 'visits',
    base: { status_id: PLANNED, checkin_datetime: null, checkout_datetime: null, visit_notes: '' },
    here: { status_id: IN_PROGRESS, checkin_datetime: LATER, visit_notes: 'Mine' },
    there: { status_id: COMPLETED, checkin_datetime: EARLIER, checkout_datetime: EARLIER },
    becomes: { status_id: COMPLETED, checkin_datetime: EARLIER, checkout_datetime: EARLIER, visit_notes: 'Mine' },
    isOverruled: true,
  },
  {
    what: 'lets what the app has ended give way to what its user has ended',
    table: 'visits',
    base: { status_id: IN_PROGRESS, checkout_datetime: null, checked_out_automatically: 0 },
    here: { status_id: COMPLETED, checkout_datetime: LATER, checked_out_automatically: 1 },
    there: { status_id: COMPLETED, checkout_datetime: EARLIER },
    becomes: { status_id: COMPLETED, checkout_datetime: EARLIER, checked_out_automatically: 0 },
    isOverruled: true,
  },
  {
    what: 'leaves a visit open that was reopened on purpose',
    table: 'visits',
    base: { status_id: COMPLETED, checkout_datetime: EARLIER, checkout_latitude: null },
    here: { status_id: IN_PROGRESS },
    there: { checkout_latitude: '51.5' },
    writtenThere: LATER,
    becomes: { status_id: IN_PROGRESS, checkout_datetime: EARLIER, checkout_latitude: null },
  },
  {
    what: 'mixes no two painting systems',
    table: 'specification_surfaces',
    base: { painting_system_id: 1, top_coat_name: 'One', warranty: 1, comments: '' },
    here: { painting_system_id: 3, top_coat_name: 'Three' },
    there: { painting_system_id: 2, top_coat_name: 'Two', warranty: 2, comments: 'Rust' },
    becomes: { painting_system_id: 3, top_coat_name: 'Three', warranty: 1, comments: 'Rust' },
  },
  {
    what: 'lets no plan end before it begins',
    table: 'visit_plans',
    base: { start_date: '2024-06-01', end_date: '2024-06-30', name: 'June' },
    here: { start_date: '2024-06-10', name: 'Holidays' },
    there: { end_date: '2024-06-07' },
    writtenThere: LATER,
    becomes: { start_date: '2024-06-01', end_date: '2024-06-07', name: 'Holidays' },
  },
  {
    what: 'keeps a category with the business unit that it belongs to',
    table: 'opportunities',
    base: { sub_bu_owner_id: 1, product_category_id: null },
    here: { sub_bu_owner_id: 2 },
    there: { product_category_id: 11 },
    becomes: { sub_bu_owner_id: 2, product_category_id: null },
  },
  {
    what: 'takes caption and order of a photo one by one',
    table: 'attachments',
    base: { meta: '[{"caption":"a"},{"weight":1}]' },
    here: { meta: '[{"caption":"b"},{"weight":1}]' },
    there: { meta: '[{"caption":"a"},{"weight":2}]' },
    becomes: { meta: '[{"caption":"b"},{"weight":2}]' },
  },
  {
    what: 'keeps a paragraph written here in a text of which another one was corrected there',
    table: 'specification_section',
    base: { description: '<p>Teh frame</p><p>Nets</p>' },
    here: { description: '<p>Teh frame</p><p>Nets</p><p>Until May</p>' },
    there: { description: '<p>The frame</p><p>Nets</p>' },
    writtenThere: LATER,
    becomes: { description: '<p>The frame</p><p>Nets</p><p>Until May</p>' },
  },
  {
    what: 'keeps what was written here above and below a paragraph that was corrected there',
    table: 'specification_section',
    base: { description: '<p>Rinse</p><p>Dry it</p><p>Teh frame</p><p>Nets</p>' },
    here: { description: '<p>Rinse twice</p><p>Dry it</p><p>Teh frame</p><p>Nets</p><p>Until May</p>' },
    there: { description: '<p>Rinse</p><p>Dry it</p><p>The frame</p><p>Nets</p>' },
    writtenThere: LATER,
    becomes: { description: '<p>Rinse twice</p><p>Dry it</p><p>The frame</p><p>Nets</p><p>Until May</p>' },
  },
  {
    what: 'keeps what both have written on at the end of a text',
    table: 'specification_section',
    base: { description: '<p>Nets</p>' },
    here: { description: '<p>Nets, white</p>' },
    there: { description: '<p>Nets until May</p>' },
    writtenThere: LATER,
    becomes: { description: '<p>Nets, white until May</p>' },
  },
  {
    what: 'mixes no two versions of the same words',
    table: 'specification_section',
    base: { description: '<p>Nets </p>' },
    here: { description: '<p>Nets white</p>' },
    there: { description: '<p>Nets grey</p>' },
    writtenThere: LATER,
    becomes: { description: '<p>Nets grey</p>' },
  },
  {
    what: 'writes a paragraph once that both have added',
    table: 'specification_section',
    base: { description: '<p>Nets</p>' },
    here: { description: '<p>Nets</p><p>Until May</p>' },
    there: { description: '<p>Nets</p><p>Until May</p>' },
    becomes: { description: '<p>Nets</p><p>Until May</p>' },
  },
  {
    what: 'keeps the photos that both have added, and none that either has deleted',
    table: 'survey_answers',
    base: { answer: JSON.stringify([FRONT, DOOR, ROOF]), answer_meta: null },
    here: { answer: JSON.stringify([FRONT, ROOF, WALL]) },
    there: { answer: JSON.stringify([DOOR, ROOF, SIGN]) },
    becomes: { answer: JSON.stringify([ROOF, WALL, SIGN]), answer_meta: null },
  },
  {
    what: 'keeps the choice of the later one where both have answered by several options',
    table: 'survey_answers',
    base: { answer: '["Primer"]', answer_meta: null },
    here: { answer: '["Enamel"]' },
    there: { answer: '["Nothing"]' },
    becomes: { answer: '["Enamel"]', answer_meta: null },
  },
  {
    what: 'works a full name out anew',
    table: 'contacts',
    base: { first_name: 'Ann', last_name: 'Bos', full_name: 'Ann Bos' },
    here: { first_name: 'Anna', full_name: 'Anna Bos' },
    there: { last_name: 'Vos', full_name: 'Ann Vos' },
    becomes: { first_name: 'Anna', last_name: 'Vos', full_name: 'Anna Vos' },
  },
];

it.each(CASES)('$what', ({ table, base, here, there, writtenThere = EARLIER, becomes, isOverruled = false }) => {
  const versions = { here: { ...base, ...here }, there: { ...base, ...there }, base, sent: [], isUnknown: false };
  const written = { writtenHere: writtenThere === LATER ? EARLIER : LATER, writtenThere };
  const { row, overruled } = mergeRow({ ...versions, ...written }, entityClassOf(table).merging);
  expect([row, !!overruled]).toEqual([becomes, isOverruled]);
});

it('joins a text of a hundred pages at once, since each letter that is typed may ask for it', () => {
  const text = (first: string, last: string) =>
    [first, ...Array.from({ length: 2000 }, (_, i) => `<strong>Layer ${i}</strong> dries for a day`), last].map((each) => `<p>${each}</p>`).join(''); // prettier-ignore
  const began = performance.now();
  expect(joinTexts([text('Teh frame', 'Nets')], text('Teh frame', 'Nets, white'), text('The frame', 'Nets'))).toBe(
    text('The frame', 'Nets, white'),
  );
  expect(performance.now() - began).toBeLessThan(2000);
});

describe('what has left without an answer', () => {
  const merge = (here: string, there: string, writtenThere = EARLIER) =>
    mergeRow({
      ...{ here: { name: here }, there: { name: there }, base: { name: 'old' } },
      ...{ sent: [{ name: 'sent', updated_at: EARLIER }], writtenHere: LATER, writtenThere, isUnknown: true },
    }).row['name'];

  it('is no change of somebody else when it comes back, or has not arrived', () => {
    expect([merge('mine', 'sent', '2024-05-02'), merge('mine', 'old', '2024-05-02')]).toEqual(['mine', 'mine']);
  });

  it.each([
    {
      what: 'has not arrived',
      there: '<p>The frame</p><p>Nets</p>',
      becomes: '<p>The frame</p><p>Nets</p><p>Until May</p><p>Grey</p>',
    },
    {
      what: 'has arrived',
      there: '<p>The frame</p><p>Nets</p><p>Until May</p>',
      becomes: '<p>The frame</p><p>Nets</p><p>Until May</p><p>Grey</p>',
    },
    {
      what: 'has arrived and was added to',
      there: '<p>Teh frame</p><p>Nets too</p><p>Until May 5</p>',
      becomes: '<p>Teh frame</p><p>Nets too</p><p>Until May 5</p><p>Grey</p>',
    },
  ])('is joined once with what was written there since, where it $what', ({ there, becomes }) => {
    const before = '<p>Teh frame</p><p>Nets</p>';
    const sent = `${before}<p>Until May</p>`;
    const { row } = mergeRow(
      {
        ...{ here: { text: `${sent}<p>Grey</p>` }, there: { text: there }, base: { text: before } },
        ...{ sent: [{ text: sent, updated_at: EARLIER }], writtenHere: EARLIER, writtenThere: LATER, isUnknown: true },
      },
      { texts: ['text'] },
    );
    expect(row['text']).toBe(becomes);
  });

  it('brings back no photo that was removed here after it had left', () => {
    const list = (...uuids: string[]) => ({ list: JSON.stringify(uuids), updated_at: EARLIER });
    const versions = { base: list(DOOR), sent: [list(DOOR, FRONT)], here: list(DOOR), there: list(DOOR, FRONT, SIGN) };
    const written = { writtenHere: LATER, writtenThere: EARLIER, isUnknown: true };
    const { row } = mergeRow({ ...versions, ...written }, { lists: ['list'] });
    expect(row['list']).toBe(JSON.stringify([DOOR, SIGN]));
  });

  it('is as old as its sending, whatever was changed in other columns since', () => {
    expect([merge('sent', 'theirs', '2024-05-01 10:30:00'), merge('mine', 'theirs', '2024-05-01 10:30:00')]).toEqual([
      'theirs',
      'mine',
    ]);
  });
});
