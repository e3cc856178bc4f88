/*
 * Describes the cards of a store as data: which fields there are, under which labels, and how a
 * value becomes text. The caller supplies the number of visits and the way to open them, so
 * nothing is read from the database here.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { dealerName, type Store } from '../../../../services/accounts/stores';
import type { RecordCard, RecordField } from '../../../../shared/pages/record-field';

/** The fields of a store. `visits` tells how many it had within a year, `openVisits` lists them. */
export function storeCards(visits: () => number, openVisits: (store: Store) => unknown): RecordCard<Store>[] {
  // `inject` works only in an injection context, so this function has to be called from a field
  // initializer or a constructor, not from an event handler.
  const texts = inject(TranslateService);
  // A missing key gives an empty text without asking the translator.
  const inWords = (key: string | null | undefined) => (key ? (texts.instant(key) as string) : '');
  // `more` is spread last, so a field can replace any of these defaults.
  const field = (label: string, name: keyof Store & string, more: Partial<RecordField<Store>> = {}) => ({
    label: `storeList.detail.form.${label}`,
    name,
    empty: 'common.na',
    ...more,
  });

  // The two entries for recent visits exclude each other. With 0 visits the first shows a plain 0
  // that opens nothing; with 3 the second shows 3 and opens the list. Both borrow the name `id`,
  // because a field must name a property of the store and the count is none.
  return [
    {
      title: 'storeList.detail.label.general',
      fields: [
        field('status', 'status_id', { text: ({ status_i18n_key }) => inWords(status_i18n_key) }),
        field('recentVisits', 'id', { text: () => '0', shown: () => !visits() }),
        field('recentVisits', 'id', { text: () => String(visits()), shown: () => !!visits(), open: openVisits }),
        field('storeNumber', 'smd_id'),
        field('accountId', 'id'),
        field('contactPerson', 'contact_full_name'),
        field('contactNumber', 'contact_phone'),
        field('dealerName', 'parent_name', { text: (store) => dealerName(store) ?? '' }),
        field('dealerNumber', 'parent_id'),
        field('remark', 'remarks', { kind: 'long' }),
      ],
    },
    {
      title: 'storeList.detail.form.address',
      fields: [
        field('address', 'address_address', { wide: true }),
        field('region', 'region_i18n_key', { text: ({ region_i18n_key }) => inWords(region_i18n_key) }),
        field('province', 'address_province'),
        field('city', 'address_city'),
        field('district', 'address_district'),
        field('cityClass', 'address_city_class'),
      ],
    },
  ];
}
