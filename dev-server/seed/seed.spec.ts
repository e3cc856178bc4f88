import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { ContactUsage } from '../../src/database/entities/contacts/contact';
import { createBackend } from '../backend';
import { callerOf, listOf } from '../caller';
import { STANDARD_LISTS } from './standard-lists';
import { standardListTexts } from './standard-list-texts';

const NOW = Date.UTC(2024, 4, 1);
const TABLES = ['accounts', 'addresses', 'contacts', 'tasks', 'projects', 'account_relationships', 'teammembers'];

/** Columns that hold an option of a standard list, by how they end. */
const OPTIONS =
  /^(type|sub_type|ocf_account_type_3|industry|status|approval_status|visit_frequency|primary_nrv_brand|store_type|currency|region_of_sales|country|language|role|management_level|category|priority|duration|funding)_id$/;

describe('generated rows', () => {
  const backend = createBackend({ now: () => NOW });
  const listed = STANDARD_LISTS.flatMap(({ items }) => items.map(({ id }) => id));
  // Contact types are the one kind of option that no list offers.
  const options = new Set([...listed, ContactUsage.TYPE_EMAIL]);

  it.each(TABLES)('of %s fit the declared table and name options that there are', (table) => {
    const rows = backend.data.rows(table);
    expect(rows.length).toBeGreaterThan(30);
    for (const row of rows) {
      expect(backend.data.table(table).accept(row, true)).toEqual(row);
      for (const [column, value] of Object.entries(row)) {
        if (OPTIONS.test(column) && value !== null) expect(options, `${column} ${value}`).toContain(value);
      }
    }
  });

  it('are the same for the same seed', () => {
    const names = (seed: number) =>
      createBackend({ now: () => NOW, seed })
        .data.rows('accounts')
        .map((row) => row['name']);
    expect(names(1)).toEqual(backend.data.rows('accounts').map((row) => row['name']));
    expect(names(2)).not.toEqual(names(1));
  });
});

describe('standard lists', () => {
  it('give each option an id of its own, since the app finds options by id alone', () => {
    const ids = STANDARD_LISTS.flatMap(({ items }) => items.map(({ id }) => id));
    expect(ids.filter((id, place) => ids.indexOf(id) !== place)).toEqual([]);
  });

  it('have their English texts in the translation file (scripts/standard-list-texts.ts writes them)', () => {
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
    expect(lists.map((list: { name: string }) => list.name)).toEqual(['case_symptom_level_1', 'case_source']);
  });
});
