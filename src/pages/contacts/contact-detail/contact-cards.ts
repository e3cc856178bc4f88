/*
 * Describes as plain data which fields of a contact are shown, in which card and order, and how
 * they are edited. The contact page hands the table to the shared cards component together with
 * its editor. Nothing here runs until a function in an entry, such as text or pick, is called.
 */
import type { Contact } from '../../../database/entities/contacts/contact';
import { AccountSelectListModal } from '../../../shared/pickers/account-select-list-modal.component';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { joinedAccountName } from '../../../shared/pages/record-texts';
import { WRITTEN_FIELDS } from '../../../shared/pages/written-fields';

/**
 * Puts the label under 'contacts.form.' and spreads the extras last, so they can override label
 * and name. For example, field('fax', 'fax', { kind: 'phone' }) gives the label
 * 'contacts.form.fax', the name 'fax' and the kind 'phone'. The type of name turns a misspelt
 * property into a compile error. Labels of another group, such as 'common.owner', need a whole
 * object instead.
 */
const field = (
  label: string,
  name: keyof Contact & string,
  more: Partial<RecordField<Contact>> = {},
): RecordField<Contact> => ({ label: `contacts.form.${label}`, name, ...more });

/** The fields of a contact. */
// prettier-ignore
export const CONTACT_CARDS: RecordCard<Contact>[] = [
  {
    fields: [
      field('fullname', 'full_name', { onlyShown: true }),
      field('mainAccountContact', 'account_main_contact', { kind: 'flag' }),
      field('smu', 'smu_value', { onlyShown: true }),
      field('number', 'number', { onlyShown: true }),
    ],
  },
  {
    title: 'contacts.form.personalInformation',
    fields: [
      field('firstName', 'first_name'),
      field('middleName', 'middle_name'),
      field('lastName', 'last_name'),
      field('phone', 'phone', { kind: 'phone' }),
      field('email', 'email', { kind: 'email' }),
      field('title', 'title'),
      field('initials', 'initials'),
      field('language', 'language_value', { list: 'SelectionContactLanguage' }),
    ],
  },
  {
    title: 'contacts.form.professionalInformation',
    fields: [
      field('accountName', 'account_name', {
        column: 'account_id',
        // The pickers come in as an argument because this table is built when the module loads,
        // where inject cannot be used. The field shows account_name but names account_id as its
        // column, which is also the one the contact page requires before saving.
        pick: (pickers) => pickers.open(AccountSelectListModal),
        text: joinedAccountName('account'),
      }),
      field('jobTitle', 'job_title'),
      field('managementLevel', 'management_level_value', { list: 'SelectionContactManagementLevel' }),
      field('role', 'role_value', { list: 'SelectionContactRole' }),
    ],
  },
  {
    title: 'contacts.form.contactInformation',
    fields: [
      field('mobile', 'mobile', { kind: 'phone' }),
      field('fax', 'fax', { kind: 'phone' }),
      field('twitterUsername', 'twitter_username'),
      field('facebookProfileUrl', 'facebook_profile_url', { kind: 'link' }),
      field('linkedinProfileUrl', 'linkedin_profile_url', { kind: 'link' }),
    ],
  },
  {
    title: 'contacts.form.contactPreferences',
    fields: [
      field('emailOptIn', 'email_opt_in', { kind: 'flag' }),
      field('emailOptOut', 'email_opt_out', { kind: 'flag' }),
    ],
  },
  {
    title: 'common.systemInformation',
    fields: [
      { label: 'common.owner', name: 'owner_fullname', onlyShown: true },
      ...WRITTEN_FIELDS,
      { label: 'common.status', name: 'status_value', list: 'SelectionContactStatus', wide: true },
    ],
  },
  {
    title: 'contacts.form.adAccountInfo',
    fields: [
      field('adUserName', 'ad_user_name'),
      field('adAccountExpDate', 'ad_account_expiration_date', { kind: 'day of time' }),
      field('adPasswordReset', 'ad_password_reset', { kind: 'flag' }),
      field('adPasswordResetDate', 'ad_password_reset_date', { kind: 'day of time' }),
    ],
  },
];
