import type { Signal } from '@angular/core';

/** What the cards of fields show and change: a record, or the values that a modal asks for. */
export interface EditedValues<Values> {
  readonly record: Signal<Values | undefined>;
  /** Nobody may edit it. */
  readonly isReadonly: Signal<boolean>;
  readonly isEditing: Signal<boolean>;
  /** Without these nothing is saved. */
  readonly requiredFields: Signal<readonly string[]>;
  readonly missingFields: Signal<readonly string[]>;
  /** How often a save was refused because something is missing. */
  readonly refusals: Signal<number>;
  /** The stored values, without the edits. */
  readonly storedRecord?: Signal<Values | undefined>;
  /**
   * Fields whose stored value has become another one since the user began to type there, or can be changed no more: he has
   * to see it before he saves.
   */
  readonly overtaken?: Signal<ReadonlySet<string>>;
  merge(values: object): void;
  /** Whether a save stores what is typed under this name. */
  stores(name: string): boolean;
}

/** Fields without which nothing is saved; some only for certain values of the others. */
export type RequiredFields<Values> = (keyof Values & string)[] | ((values: Values) => (keyof Values & string)[]);

/** A text of blanks and an empty list count as missing. */
export function isMissing(value: unknown): boolean {
  if (typeof value === 'string') return !value.trim() || value === '[]';
  return value == null || (Array.isArray(value) && !value.length);
}

export function requiredOf<Values>(required: RequiredFields<Values> | undefined, values: Values | undefined) {
  return typeof required === 'function' ? (values ? required(values) : []) : (required ?? []);
}
