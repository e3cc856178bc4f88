import { type Account, AccountType3 } from '../../database/entities/accounts/account';
import { type JoinRelation, NOT_DELETED, type WhereRule } from '../../database/where-query';

/** An account with what reads of stores join. */
export type Store = Account & {
  /** Translation keys. */
  account_type_i18n_key?: string | null;
  status_i18n_key?: string | null;
  contact_full_name?: string | null;
  contact_phone?: string | null;
  address_uuid?: string | null;
  address_address?: string | null;
  address_province?: string | null;
  address_city?: string | null;
  address_district?: string | null;
  address_city_class?: string | null;
  region_i18n_key?: string | null;
  dealer_name?: string | null;
};

/** Which accounts are stores. */
export const STORES: WhereRule[] = [
  NOT_DELETED,
  { property: 'ocf_account_type_3_id', operator: '=', value: AccountType3.SSO },
];

/** The main contact of an account. Reads of visits take the joins of the same name from `visit-joins.ts`. */
export const MAIN_CONTACT: JoinRelation = {
  table: 'contacts',
  alias: 'contact',
  property: 'account_id',
  joinProperty: 'id',
  onExtraQuery: 'contact.deleted_at IS NULL AND contact.account_main_contact = 1',
};
export const MAIN_ADDRESS: JoinRelation = {
  table: 'addresses',
  alias: 'address',
  property: 'account_id',
  joinProperty: 'id',
  onExtraQuery: 'address.deleted_at IS NULL AND address.main_address = 1',
};

const listItem = (alias: string, joinProperty: string): JoinRelation => ({
  table: 'std_list_items',
  alias,
  property: 'id',
  joinProperty,
});

/** What lists show and search of a store: its type and status in words, its main contact and main address. */
export const STORE_RELATIONS: JoinRelation[] = [
  listItem('account_type', 'store_type_id'),
  listItem('status', 'status_id'),
  MAIN_CONTACT,
  MAIN_ADDRESS,
];

/** What the screen of a store shows besides: the sales region of its address, and the dealer that delivers to it. */
export const STORE_DETAIL_RELATIONS: JoinRelation[] = [
  ...STORE_RELATIONS,
  listItem('region', 'address.region_of_sales_id'),
  // "parent" would give `parent_name`, which is a column of the store.
  { table: 'accounts', alias: 'dealer', property: 'id', joinProperty: 'parent_id' },
];

/** Most dealers are not on the device: the store knows the name of its own. */
export const dealerName = ({ dealer_name, parent_name }: Store) => dealer_name || parent_name;
