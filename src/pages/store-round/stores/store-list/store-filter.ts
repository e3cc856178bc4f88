import type { WhereRule } from '../../../../database/where-query';
import { valueList } from '../../../../shared/pages/field-value';

/** Each a JSON list of translation keys: options with the same text are one choice. */
export interface StoreFilter {
  types: string;
  statuses: string;
}

export const ALL_STORES: StoreFilter = { types: '[]', statuses: '[]' };

/** All that is chosen, by translation key. */
export const choicesIn = ({ types, statuses }: StoreFilter) => [types, statuses].flatMap(valueList) as string[];

const COLUMNS = { types: 'account_type.i18n_key', statuses: 'status.i18n_key' };

/** What a filter asks of stores that are read with the texts of their lists. Nothing chosen asks for nothing. */
export const filterRules = (filter: StoreFilter): WhereRule[] =>
  (['types', 'statuses'] as const)
    .map((name): WhereRule => ({
      property: COLUMNS[name],
      operator: 'in',
      value: valueList(filter[name]),
      type: 'string',
    }))
    .filter(({ value }) => (value as unknown[]).length);
