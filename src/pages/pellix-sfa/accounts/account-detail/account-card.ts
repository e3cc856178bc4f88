/*
 * Builds the card with the general facts of an account. Each field pairs a label with a column,
 * and where needed a permission and a function that makes the shown text out of the whole account.
 * The translated fields read i18n keys that belong to joined list items, so whoever reads the
 * account has to pass ACCOUNT_TEXTS as relations.
 */
import type { TranslateService } from '@ngx-translate/core';
import type { Account } from '../../../../database/entities/accounts/account';
import { joinById } from '../../../../database/where-query';
import { Permission as P } from '../../../../session/permission';
import type { RecordCard, RecordField } from '../../../../shared/pages/record-field';

/** The texts of the lists that an account names. */
export const ACCOUNT_TEXTS = joinById('std_list_items', [
  'ocf_account_type_3',
  'specifier_local_segmentation_three',
  'store_type',
  'currency',
]);

/**
 * A translation key, not a text, so it must go through translated before it is shown.
 */
const NONE = 'common.na';

/** What is told of an account; who may see little sees few of the fields. */
export function accountCard(texts: TranslateService): RecordCard<Account> {
  // Permission and text may be left out: the address has neither, and the SAP id has no text
  // function.
  const field = (
    label: string,
    name: keyof Account & string,
    permission?: P,
    text?: RecordField<Account>['text'],
  ): RecordField<Account> => ({ label, name, permission, text });
  // Translates at the time of the call. A key without a translation comes back unchanged by
  // default, so a route that is plain text still shows as it is.
  const translated = (key: string | null | undefined, empty = '') => {
    // With || an empty key takes the fallback as well, not just null or undefined.
    const shown = key || empty;
    // When there is neither key nor fallback, this returns before instant is called, which throws
    // on an empty key.
    return shown && (texts.instant(shown) as string);
  };

  // prettier-ignore
  return {
    title: 'accountDetail.general',
    fields: [
      field('accountDetail.name', 'name', P.READ_ACCOUNTS_FIELD_NAME, ({ account_name, account_name2 }) =>
        [account_name, account_name2].filter(Boolean).join(' ')),
      field('accountDetail.ocftype3', 'ocf_account_type_3_id', P.READ_ACCOUNTS_FIELD_OCF_ACCOUNT_TYPE_3_ID, (account) =>
        translated(account.ocf_account_type_3_i18n_key)),
      field(
        'visitDetail.accountSegment',
        'specifier_local_segmentation_three_id',
        P.READ_ACCOUNTS_FIELD_SPECIFIER_LOCAL_SEGMENTATION_THREE_ID,
        (account) => translated(account.specifier_local_segmentation_three_i18n_key, NONE),
      ),
      field('accountDetail.engagementTarget', 'engagement_target', P.READ_ACCOUNTS_FIELD_ENGAGEMENT_TARGET, (account) =>
        String(account.engagement_target ?? 0)),
      field('accountDetail.sapId', 'sap_id', P.READ_ACCOUNTS_FIELD_SAP_ID),
      field('accountDetail.storeType', 'store_type_id', P.READ_ACCOUNTS_FIELD_STORE_TYPE_ID, (account) =>
        translated(account.store_type_i18n_key)),
      field('accountDetail.generalPhone', 'general_phone', P.READ_ACCOUNTS_FIELD_GENERAL_PHONE),
      field('accountDetail.generalEmail', 'general_email', P.READ_ACCOUNTS_FIELD_GENERAL_EMAIL),
      field('accountDetail.address', 'primary_address'),
      field('accountDetail.searchterm', 'searchterm', P.READ_ACCOUNTS_FIELD_SEARCHTERM, ({ searchterm }) =>
        searchterm || translated(NONE)),
      field('accountDetail.creditLimit', 'credit_limit', P.READ_ACCOUNTS_FIELD_CREDIT_LIMIT),
      field('accountDetail.creditStatus', 'amount_credit_status', P.READ_ACCOUNTS_FIELD_AMOUNT_CREDIT_STATUS),
      field('accountDetail.route', 'route', P.READ_ACCOUNTS_FIELD_ROUTE, ({ route }) => translated(route, NONE)),
    ],
  };
}
