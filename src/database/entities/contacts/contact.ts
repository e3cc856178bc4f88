/*
 * Defines the contact table and an entity whose accessors translate between stored and bound
 * values. Flags are 0 or 1 in the row and booleans outside; times are UTC text in the row and
 * local ISO text outside, converted by the two helpers below the class. The accessors keep no
 * state of their own, so the column alone holds the value.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export enum ContactStatus {
  ACTIVE = 240001,
  INACTIVE = 240002,
}

export enum ContactUsage {
  USAGE_TECHNICAL_DOCUMENTATION = 2110001,
  USAGE_OTHER = 2110002,
  USAGE_INVOICE = 2110003,
  USAGE_ORDERS = 2110005,
  /** A value of the contact's `type_id`: the account's order handler. */
  TYPE_EMAIL = 2100002,
}

/**
 * `email`, `job_title` and `fax` cannot be null and default to ''. `phone` and `mobile` default to
 * '' but accept null, so a test for a missing number has to cover both.
 */
export const contacts = syncableTable(
  'contacts',
  {
    first_name: text().notNull(),
    last_name: text().notNull(),
    account_main_contact: integer().notNull().default(0),
    email_opt_in: integer().notNull().default(0),
    smu_id: integer(),
    number: text(),
    middle_name: text(),
    phone: text().default(''),
    email: text().notNull().default(''),
    title: text(),
    initials: text(),
    language_id: integer(),
    account_id: integer().notNull(),
    job_title: text().notNull().default(''),
    management_level_id: integer(),
    role_id: integer(),
    mobile: text().default(''),
    fax: text().notNull().default(''),
    twitter_username: text(),
    facebook_profile_url: text(),
    linkedin_profile_url: text(),
    email_opt_out: integer().notNull().default(0),
    status_id: integer().notNull().default(ContactStatus.ACTIVE),
    ad_user_name: text(),
    ad_account_expiration_date: text(),
    ad_password_reset: integer(),
    ad_password_reset_date: text(),
    full_name: text(),
    faxes: integer().notNull().default(0),
    type_id: integer(),
  },
  ['account_id', 'full_name'],
);

/** A contact person of an account. The accessors are what toggles and date pickers bind to. */
export class Contact extends entity(contacts) {
  /**
   * `full_name` is given as a function of the two names, because a first name from one version and
   * a last name from another would fit neither stored full name. `middle_name` takes no part.
   */
  static readonly merging: MergeRules = {
    workedOut: { full_name: ({ first_name, last_name }) => `${first_name} ${last_name}` },
  };

  /** What it refers to, in words: there only when a read joined it or a picker gave it. */
  declare account_name?: string | null;
  declare language_value?: string | null;
  declare management_level_value?: string | null;
  declare role_value?: string | null;
  declare smu_value?: string | null;
  declare status_value?: string | null;
  declare owner_fullname?: string | null;
  declare created_by_fullname?: string | null;
  declare modified_by_fullname?: string | null;

  /**
   * 0 and null read as false; the setter writes 0 or 1, as with the other flags.
   */
  get accountMainContact(): boolean {
    return !!this.account_main_contact;
  }

  set accountMainContact(on: boolean) {
    this.account_main_contact = on ? 1 : 0;
  }

  get emailOptIn(): boolean {
    return !!this.email_opt_in;
  }

  set emailOptIn(on: boolean) {
    this.email_opt_in = on ? 1 : 0;
  }

  get emailOptOut(): boolean {
    return !!this.email_opt_out;
  }

  set emailOptOut(on: boolean) {
    this.email_opt_out = on ? 1 : 0;
  }

  get faxesValue(): boolean {
    return !!this.faxes;
  }

  set faxesValue(on: boolean) {
    this.faxes = on ? 1 : 0;
  }

  /**
   * This flag's column may be null, unlike those of the other flags. Switching it off writes 0, so
   * a null does not come back.
   */
  get adPasswordReset(): boolean {
    return !!this.ad_password_reset;
  }

  set adPasswordReset(on: boolean) {
    this.ad_password_reset = on ? 1 : 0;
  }

  /**
   * Follows the default time zone: in Amsterdam '2024-05-01 10:00' shows as
   * '2024-05-01T12:00:00+02:00'.
   */
  get ad_account_expiration_date_iso(): string | null {
    return toIso(this.ad_account_expiration_date);
  }

  set ad_account_expiration_date_iso(time: string | null) {
    this.ad_account_expiration_date = toUtcMinute(time);
  }

  get ad_password_reset_date_iso(): string | null {
    return toIso(this.ad_password_reset_date);
  }

  set ad_password_reset_date_iso(time: string | null) {
    this.ad_password_reset_date = toUtcMinute(time);
  }
}

const toIso = (utcTime: string | null) => (utcTime ? DateTimeHelper.toLocalIsoString(utcTime) : null);

/**
 * Keeps minutes and drops seconds: '2024-12-31T20:30:00-05:00' becomes '2025-01-01 01:30'. Null
 * and '' both give null, which clears the column.
 */
const toUtcMinute = (time: string | null) =>
  time ? DateTimeHelper.formatSqlDateString({ format: 'YYYY-MM-DD HH:mm', sqlDatetime: time }) : null;
