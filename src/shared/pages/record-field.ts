import type { Type } from '@angular/core';
import type { Permission } from '../../session/permission';
import type { Picker } from '../pickers/picker.service';

type NameIn<Entity> = keyof Entity & string;

/** How a screen shows one value of a record, and in edit mode changes it. */
export interface RecordField<Entity> {
  /** A translation key. */
  label: string;
  /** A column, an accessor, or a value that a read joined. */
  name: NameIn<Entity>;
  /** Only who holds it sees the field. */
  permission?: Permission;
  /** A flag is 0 or 1. A day takes a time with its offset, as the accessors of dates do. */
  kind?: 'text' | 'flag' | 'day';
  /** The standard list to choose from. The item's fields are named as this one up to its "_value". */
  list?: string;
  /** Any other picker; what it gives is copied onto the record. */
  picker?: Type<Picker>;
  /** What stands there in place of the bare value. */
  text?: (record: Entity) => string;
  /** Gone in edit mode: nobody types it. */
  onlyShown?: true;
  /** Takes a whole row. */
  wide?: true;
}

/** A card of fields that belong together. */
export interface RecordCard<Entity> {
  /** A translation key. */
  title?: string;
  /** Only who holds it sees the card. */
  permission?: Permission;
  fields: RecordField<Entity>[];
}
