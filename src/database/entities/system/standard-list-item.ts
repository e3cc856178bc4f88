import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import { PlainEntity, entity } from '../../entity';

/** Ids of the options of "SelectionCountries" that a user's `country_id` is compared with. */
export enum Country {
  BELGIUM = 21,
  NETHERLANDS = 152,
  HUNGARY = 99,
  UNITED_KINGDOM = 224,
  ROMANIA = 177,
  INDIA = 101,
}

// Every list of the app joins its statuses and types by `id`.
export const standardListItems = sqliteTable(
  'std_list_items',
  {
    id: integer(),
    uuid: text().primaryKey(),
    type: text().notNull(),
    value: text().notNull(),
    parent_stdlist_item_uuid: text(),
    i18n_key: text(),
  },
  (table) => [index('std_list_items_id').on(table.id)],
);

/** An option of a standard list. */
export class StandardListItem extends entity(standardListItems, PlainEntity) {
  /** Only at insertion: an option that is reworded later keeps its translation. */
  override onInsert(): void {
    this.i18n_key = this.getI18nKey();
  }

  getI18nKey(): string {
    // A value that is a number may arrive as one.
    return `stdlistitems.${this.type.toLowerCase()}.${plain(String(this.value))}`;
  }
}

/** Letters that Unicode does not take apart into a basic letter and an accent. */
const SPELLED_OUT: Record<string, string> = {
  æ: 'ae',
  ð: 'd',
  ø: 'o',
  þ: 'th',
  ß: 'ss',
  đ: 'd',
  ħ: 'h',
  ı: 'i',
  ĸ: 'k',
  ł: 'l',
  ŋ: 'n',
  œ: 'oe',
  ŧ: 't',
};

/**
 * The letters a to z and the digits of a text. Only accented letters up to U+017F count as their basic letter: the
 * keys of the translation files were made that way.
 */
function plain(text: string): string {
  return text
    .replace(/[\u00c0-\u017f]/g, (letter) => SPELLED_OUT[letter.toLowerCase()] ?? letter.normalize('NFKD'))
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '');
}
