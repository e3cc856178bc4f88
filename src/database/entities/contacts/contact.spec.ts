/*
 * Checks the accessors of a contact: boolean views of number columns, and ISO views of times
 * stored as UTC text. The default time zone is set before each test and reset after it, since the
 * ISO text depends on it.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { Contact } from './contact';

describe('Contact', () => {
  beforeEach(() => DateTimeHelper.setDefaultTimezone('Europe/Amsterdam'));
  afterEach(() => DateTimeHelper.setDefaultTimezone(null));

  it.each([
    ['accountMainContact', 'account_main_contact'],
    ['emailOptIn', 'email_opt_in'],
    ['emailOptOut', 'email_opt_out'],
    ['faxesValue', 'faxes'],
    ['adPasswordReset', 'ad_password_reset'],
  ] as const)('shows and sets the flag %s', (toggle, column) => {
    const contact = new Contact({ [column]: 1 });
    expect(contact[toggle]).toBe(true);
    contact[toggle] = false;
    expect(contact[column]).toBe(0);
    contact[toggle] = true;
    expect(contact[column]).toBe(1);
    expect(new Contact({ [column]: null })[toggle]).toBe(false);
  });

  // An offset is converted to UTC, which can change the year, as in the second case. Text without
  // an offset counts as UTC already: 12:00 is stored as it is and shown as 14:00 in Amsterdam's
  // summer.
  it.each([
    ['2024-05-01T12:00:00+02:00', '2024-05-01 10:00', '2024-05-01T12:00:00+02:00'],
    ['2024-12-31T20:30:00-05:00', '2025-01-01 01:30', '2025-01-01T02:30:00+01:00'],
    ['2024-05-01 12:00', '2024-05-01 12:00', '2024-05-01T14:00:00+02:00'],
    [null, null, null],
  ])('stores the picked time %j as %j', (picked, stored, shown) => {
    const contact = new Contact();
    for (const column of ['ad_account_expiration_date', 'ad_password_reset_date'] as const) {
      contact[`${column}_iso`] = picked;
      expect(contact[column]).toBe(stored);
      expect(contact[`${column}_iso`]).toBe(shown);
    }
  });
});
