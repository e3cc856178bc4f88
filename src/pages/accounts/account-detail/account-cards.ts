/*
 * Lays out an account's fields as a constant table: cards in order, each listing its fields
 * together with the permission that belongs to each one. The table is built once when the module
 * loads, and the account page hands it unchanged to the record cards. It only carries permissions
 * as values and checks none itself, so it needs no user at load time. Three of the cards carry a
 * permission of their own beside those of their fields; the general card has none. The column
 * status_value stands in two cards, general and status, with the same field permission, so a
 * change to one entry usually concerns the other.
 */
import type { Account } from '../../../database/entities/accounts/account';
import { Permission as P } from '../../../session/permission';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';

/**
 * Only the last part of the label is passed: 'vatNumber' becomes 'accounts.form.vatNumber'. The
 * name is a separate argument because the two often differ, as with 'axaptaId' and axaptaid, and
 * the compiler accepts only string keys of Account there. What is passed in `more` is spread last,
 * so it adds to the entry and would also win over label, name or permission; is_wholesaler uses it
 * to add the kind 'flag'.
 */
const field = (
  label: string,
  name: keyof Account & string,
  permission: P,
  more: Partial<RecordField<Account>> = {},
): RecordField<Account> => ({ label: `accounts.form.${label}`, name, permission, ...more });

/** The fields of an account. What has no text of its own shows the id as it is stored. */
// prettier-ignore
export const ACCOUNT_CARDS: RecordCard<Account>[] = [
  {
    title: 'accounts.labels.general',
    fields: [
      field('name', 'name', P.READ_ACCOUNTS_FIELD_NAME),
      field('type', 'account_type_value', P.READ_ACCOUNTS_FIELD_TYPE_ID),
      field('subtype', 'subtype_value', P.READ_ACCOUNTS_FIELD_SUB_TYPE_ID),
      field('industry', 'industry_id', P.READ_ACCOUNTS_FIELD_INDUSTRY_ID),
      field('status', 'status_value', P.READ_ACCOUNTS_FIELD_STATUS_ID),
      field('approvalStatus', 'approval_status_value', P.READ_ACCOUNTS_FIELD_APPROVAL_STATUS_ID),
      field('sapId', 'sap_id', P.READ_ACCOUNTS_FIELD_SAP_ID),
      field('axaptaId', 'axaptaid', P.READ_ACCOUNTS_FIELD_AXAPTAID),
      field('generalEmail', 'general_email', P.READ_ACCOUNTS_FIELD_GENERAL_EMAIL),
      field('generalPhone', 'general_phone', P.READ_ACCOUNTS_FIELD_GENERAL_PHONE),
      field('fax', 'fax', P.READ_ACCOUNTS_FIELD_FAX),
      field('website', 'website', P.READ_ACCOUNTS_FIELD_WEBSITE),
      field('searchTerm', 'searchterm', P.READ_ACCOUNTS_FIELD_SEARCHTERM),
      field('vatNumber', 'vat_number', P.READ_ACCOUNTS_FIELD_VAT_NUMBER),
      field('visitFrequency', 'visit_frequency_id', P.READ_ACCOUNTS_FIELD_VISIT_FREQUENCY_ID),
      field('primaryNrvBrand', 'primary_nrv_brand_value', P.READ_ACCOUNTS_FIELD_PRIMARY_NRV_BRAND_ID),
      field('isWholesaler', 'is_wholesaler', P.READ_ACCOUNTS_FIELD_IS_WHOLESALER, { kind: 'flag' }),
    ],
  },
  {
    title: 'accounts.labels.sales',
    permission: P.SHOW_ACCOUNT_SALES_DETAILS_ON_ACCOUNT_DETAILS_PAGE_QUORVANE_APP,
    fields: [
      field('totalSalesLastYear', 'total_sales_last_year', P.READ_ACCOUNTS_FIELD_TOTAL_SALES_LAST_YEAR),
      field('ytdSales', 'ytd_sales', P.READ_ACCOUNTS_FIELD_YTD_SALES),
      field('lytdSales', 'lytd_sales', P.READ_ACCOUNTS_FIELD_LYTD_SALES),
      field('mtdSales', 'mtd_sales', P.READ_ACCOUNTS_FIELD_MTD_SALES),
      field('lymtdSales', 'lymtd_sales', P.READ_ACCOUNTS_FIELD_LYMTD_SALES),
      field('ytdForecastedSales', 'ytd_forecasted_sales', P.READ_ACCOUNTS_FIELD_YTD_FORECASTED_SALES),
      field('mtdForecastedSales', 'mtd_forecasted_sales', P.READ_ACCOUNTS_FIELD_MTD_FORECASTED_SALES),
    ],
  },
  {
    title: 'accounts.labels.status',
    permission: P.SHOW_ACCOUNT_STATUS_ON_ACCOUNT_DETAIL_PAGE_QUORVANE_APP,
    fields: [
      field('status', 'status_value', P.READ_ACCOUNTS_FIELD_STATUS_ID),
      field('isFocusCustomer', 'is_focus_customer', P.READ_ACCOUNT_FIELD_IS_FOCUS_CUSTOMER_QUORVANE_APP),
      field('isDormant', 'is_dormant', P.READ_ACCOUNT_FIELD_IS_DORMANT_QUORVANE_APP),
    ],
  },
  {
    title: 'accounts.labels.outletDetails',
    permission: P.SHOW_OUTLET_DETAILS_ON_ACCOUNT_DETAIL_PAGE_QUORVANE_APP,
    fields: [
      field('activityRadius', 'activity_radius', P.READ_ACCOUNTS_FIELD_ACTIVITY_RADIUS),
      field('paintsShare', 'paints_share', P.READ_ACCOUNTS_FIELD_PAINTS_SHARE),
      field('totalStoreM2', 'total_store_m2', P.READ_ACCOUNTS_FIELD_TOTAL_STORE_M2),
    ],
  },
];
