/*
 * Describes what the list of orders can be narrowed to and turns it into texts for display and
 * into rules for the query. Rules of different fields are meant to be joined with AND, while the
 * ids within one field are alternatives. An empty field adds neither a text nor a rule, so
 * NO_FILTER leaves the orders as they are.
 */
import { DateTimeHelper } from '../../../../core/date-time-helper';
import type { Account } from '../../../../database/entities/accounts/account';
import type { Address } from '../../../../database/entities/accounts/address';
import type { WhereRule } from '../../../../database/where-query';

export type OrderSort = 'updated_at' | 'created_at';

export interface OrderFilter {
  /** One at most, as the addresses. */
  accounts: Account[];
  addresses: Address[];
  /** A day of the user, or nothing. */
  submissionDate: string;
}

/**
 * Shared by the page and the modal. A spread copies the object but not its arrays, so these must
 * be replaced and never changed in place.
 */
export const NO_FILTER: OrderFilter = { accounts: [], addresses: [], submissionDate: '' };

/** What it narrows the list to, as texts. */
export const choicesIn = ({ accounts, addresses, submissionDate }: OrderFilter): string[] =>
  [
    ...accounts.map(({ account_name }) => account_name),
    ...addresses.map(({ address }) => address),
    submissionDate,
  ].flatMap((text) => text || []);

export function filterRules({ accounts, addresses, submissionDate }: OrderFilter): WhereRule[] {
  // An empty selection gives no rule at all, because an "in" with an empty list would be a
  // condition that no order can meet.
  const oneOf = (property: string, rows: { id: number | null }[]) =>
    rows.length ? [{ property, operator: 'in', value: rows.map(({ id }) => id) }] : [];
  // A chosen day becomes two rules on submitted_at with both ends included. For 2024-05-02 in
  // Budapest they run from 2024-05-01 22:00:00 to 2024-05-02 21:59:59 in UTC.
  return [
    ...oneOf('account_id', accounts),
    ...oneOf('delivery_address_id', addresses),
    ...(submissionDate ? during(submissionDate) : []),
  ];
}

/** The day as the user's clock has it. */
const during = (day: string): WhereRule[] =>
  [
    ['>=', '00:00:00'],
    ['<=', '23:59:59'],
  ].map(([operator, time]) => ({
    property: 'submitted_at',
    operator,
    value: DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString: `${day} ${time}` }),
  }));
