import { computed, inject, signal, type Signal } from '@angular/core';
import type { Account } from '../../database/entities/accounts/account';
import { type JoinRelation, NOT_DELETED, type WhereGroup, type WhereRule } from '../../database/where-query';
import { AccountService } from '../../services/accounts/account.service';
import { AccountScope, choicesIn, MY_ACCOUNTS, type AccountsFilter } from '../../services/accounts/accounts-filter';
import { AccountsFilterService } from '../../services/accounts/accounts-filter.service';
import { pagedList, type PagedList, type PagedListOptions } from '../lists/paged-list';
import { PickerService } from '../pickers/picker.service';
import { AdvancedFilterModal } from './advanced-filter.modal';

export interface AccountsFilterListOptions extends Partial<
  Pick<PagedListOptions<Account>, 'complete' | 'prepare' | 'tables'>
> {
  /** Leaves out accounts that are no customers yet. The list follows the signals that it reads. */
  hideProspects?: () => boolean;
  /** Further conditions. The list starts anew when the signals change that they read. */
  rules?: () => (WhereRule | WhereGroup)[];
  /** Further joins. The owner is always joined, as `owner_fullname`. */
  relations?: JoinRelation[];
}

/** An account as these lists read it. */
export type ListedAccount = Account & { owner_fullname?: string | null };

export interface AccountsFilterList {
  readonly list: PagedList<ListedAccount>;
  readonly filter: Signal<AccountsFilter>;
  /** For `app-filter-action`. */
  readonly inForce: Signal<string[]>;
  /** The accounts of users are asked for, but nobody has been chosen. */
  readonly needsUser: Signal<boolean>;
  /** What the list says when it is empty, by translation key. */
  readonly empty: Signal<string>;
  /** Lets the user change the filter. */
  openAdvancedFilters(): Promise<void>;
}

const OWNER: JoinRelation = { table: 'users', alias: 'owner', property: 'id', joinProperty: 'owner_id' };

/** Accounts by name, at first those of the user, as he narrows them. Call it where a field of the screen is declared. */
export function accountsFilterList(options: AccountsFilterListOptions = {}): AccountsFilterList {
  const { hideProspects, rules, relations = [], complete, ...rest } = options;
  const filters = inject(AccountsFilterService);
  const pickers = inject(PickerService);
  const filter = signal(MY_ACCOUNTS);
  const needsUser = computed(() => filter().showAccounts === AccountScope.USER && !filter().selectedUsers.length);

  const list = pagedList<ListedAccount>({
    ...rest,
    service: inject(AccountService),
    relations: [OWNER, ...relations],
    searchColumns: ['name', 'name2', 'primary_address', 'sap_id'],
    isVoid: needsUser,
    where: () => {
      filter();
      return {
        condition: 'AND',
        rules: [
          NOT_DELETED,
          ...(hideProspects?.() ? [{ property: 'is_prospect', operator: '=', value: 0 }] : []),
          ...(rules?.() ?? []),
        ],
        orderBy: { sort: 'name', caseInsensitive: true },
      };
    },
    complete: async (where) => {
      const narrowed = { ...where, rules: [...where.rules, ...(await filters.rules(filter()))] };
      return (await complete?.(narrowed)) ?? narrowed;
    },
  });

  return {
    list,
    filter: filter.asReadonly(),
    inForce: computed(() => choicesIn(filter())),
    needsUser,
    empty: computed(() => `accounts.message.info.${needsUser() ? 'chooseUser' : 'noAccounts'}`),
    openAdvancedFilters: async () => {
      const chosen = await pickers.open(AdvancedFilterModal, { filter: filter() });
      if (chosen) filter.set(chosen);
    },
  };
}
