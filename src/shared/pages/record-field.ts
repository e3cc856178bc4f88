import type { StandardListName } from '../../services/system/standard-list-names';
import type { Permission } from '../../session/permission';
import type { PickerService } from '../pickers/picker.service';
import type { StatusBadge } from '../ui/approval-tone';
import type { Choice } from '../ui/choice-dialog.component';

type NameIn<Entity> = keyof Entity & string;

/**
 * - `long`: a text of several lines.
 * - `number`: a whole one; `decimal`: any. Kept as a number, or as null when nothing stands there. What is no whole
 *   number is marked, and the editor does not save it.
 * - `digits`, `phone`, `email`, `link`: a text with its own keyboard.
 * - `flag`: 0 or 1.
 * - `day`: without a time, the same in every zone. `time`: a stored UTC time, shown in the user's zone.
 *   `day of time`: of a stored time only the day is shown and chosen; the time of day stays.
 */
export type FieldKind =
  | 'text'
  | 'long'
  | 'number'
  | 'decimal'
  | 'digits'
  | 'phone'
  | 'email'
  | 'link'
  | 'flag'
  | 'day'
  | 'time'
  | 'day of time';

/** How a screen shows one value of a record, and in edit mode changes it. */
export interface RecordField<Entity> {
  /** A translation key. */
  label: string;
  /** A column, an accessor, or a value that a read joined. */
  name: NameIn<Entity>;
  /**
   * The column behind a `name` that only shows its value in words: the field is required when this column is. Fields
   * with a `list` need not name it.
   */
  column?: NameIn<Entity>;
  /** The permission that a user needs to see the field. */
  permission?: Permission;
  kind?: FieldKind;
  /** The standard list to choose from. The item's fields are named as this one up to its "_value". */
  list?: StandardListName;
  /** The ids of the only items of the list to choose from; nothing means all. */
  only?: (record: Entity) => readonly (number | string)[] | undefined;
  /** Opens any other picker. What it gives is copied onto the record. */
  pick?: (pickers: PickerService, record: Entity) => Promise<object | undefined>;
  /** A few choices: the value of the chosen one is stored. */
  choices?: (record: Entity) => readonly Choice[];
  /** Several of the choices at once, stored as a JSON list. */
  several?: true;
  /**
   * Further values that change with this field, made from the record with its new value. Those that have to be looked
   * up may come later.
   */
  also?: (record: Entity) => object | Promise<object>;
  /** A button beside the label that fills in values, such as the current time. Its label is a translation key. */
  fill?: { label: string; values: () => object };
  /** What stands there in place of the bare value. */
  text?: (record: Entity) => string;
  /** What an empty value says in place of a dash, by translation key. 0 counts as empty then. */
  empty?: string;
  /**
   * What is wrong with what stands there, by translation key. It only marks the field: `required` and `check` of the
   * editor hold a save back.
   */
  problem?: (record: Entity) => string | null | undefined;
  /** The value as a status. */
  badge?: (record: Entity) => StatusBadge | null | undefined;
  /** The first and the last day or time to choose. */
  between?: (record: Entity) => { min?: string | null; max?: string | null };
  /** A day or time can be taken away again. */
  clearable?: true;
  /** Whether the record has this field at all. */
  shown?: (record: Entity, isEditing: boolean) => boolean;
  /** Cannot be edited, at all or for this record: edit mode shows the value as view mode does. */
  locked?: true | ((record: Entity) => boolean);
  /** Only in view mode: edit mode leaves the field out. */
  onlyShown?: true;
  /** Outside edit mode a tap on the value leads somewhere. */
  open?: (record: Entity) => unknown;
  /** Takes a whole row. */
  wide?: true;
  /** Begins a row, so that what belongs to it stands beside it whatever comes before. */
  startsRow?: true;
}

/** A card of fields that belong together. */
export interface RecordCard<Entity> {
  /** A translation key. */
  title?: string;
  /** The permission that a user needs to see the card. */
  permission?: Permission;
  shown?: (record: Entity, isEditing: boolean) => boolean;
  fields: RecordField<Entity>[];
}

/** The fields in which a record keeps an item of a standard list; without an item they are emptied. */
export function standardListFields(prefix: string, item?: object | null): Record<string, unknown> {
  const values = (item ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    ['id', 'uuid', 'type', 'value', 'i18n_key'].map((name) => [`${prefix}_${name}`, values[name] ?? null]),
  );
}
