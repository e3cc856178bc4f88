import { computed, signal, type Signal } from '@angular/core';
import type { EntityClass, PlainEntity } from '../../database/entity';
import type { EditedColumns } from './edited-columns';
import { overtakenEdits, valuesOf } from './overtaken-edits';
import { standardListFields } from './record-field';

type Values = ReadonlyMap<string, unknown>;

/** As it is kept for the case that the system ends the app. */
export interface KeptValues {
  /** The new values of the fields that the user edited, by name. */
  edits: Values;
  /** What was stored in these fields when he began to edit them. */
  begun?: Values;
}

/**
 * What a user has typed into a record and not saved, and what stood below it when he began. Both are kept apart from
 * the stored values, which may be read again at any time.
 */
export class TypedValues<Entity extends PlainEntity> {
  private readonly typed = signal<Values>(new Map());
  private readonly begun = signal<Values>(new Map());
  /** Columns that the last save was not allowed to change. */
  private readonly locked = signal<readonly string[]>([]);

  readonly edits = this.typed.asReadonly();
  /** The record as the user sees it: the stored values, with his edits in their place. */
  readonly record = computed(() => this.over(this.typed()));
  readonly overtaken = computed<ReadonlySet<string>>(() => {
    const [stored, locked] = [this.stored(), this.locked()];
    const stillLocked = locked.length
      ? this.columns.changed(this.record(), stored).filter((name) => locked.includes(name))
      : [];
    return new Set([...overtakenEdits(this.typed(), this.begun(), stored), ...stillLocked]);
  });

  constructor(
    private readonly type: EntityClass<Entity>,
    private readonly columns: EditedColumns,
    private readonly stored: Signal<Entity | undefined>,
  ) {}

  /** The stored record with these edits in place of its values. */
  over(edits: Values): Entity | undefined {
    const stored = this.stored();
    return stored && new this.type({ ...stored, ...Object.fromEntries(edits) });
  }

  add(values: object): void {
    const fresh = Object.keys(values).filter((name) => !this.typed().has(name));
    this.begun.update((begun) => new Map([...begun, ...valuesOf(this.stored(), fresh)]));
    this.typed.update((typed) => new Map([...typed, ...Object.entries(values)]));
  }

  kept(): Required<KeptValues> {
    return { edits: this.typed(), begun: this.begun() };
  }

  /** Fields that were edited since then keep the newer value. */
  restore({ edits, begun = valuesOf(this.stored(), edits.keys()) }: KeptValues): void {
    this.begun.update((newer) => new Map([...begun, ...newer]));
    this.typed.update((newer) => new Map([...edits, ...newer]));
  }

  /** These edits are stored. What was typed since then stands over the record as it was written. */
  saved(edits: Values): void {
    this.typed.update((typed) => new Map([...typed].filter(([name, value]) => edits.get(name) !== value)));
    this.begun.set(valuesOf(this.stored(), this.typed().keys()));
    this.locked.set([]);
  }

  /** Other values of these columns were stored in place of the edits. */
  replaced(columns: string[]): void {
    const names = new Set(columns.flatMap(namesOf));
    this.typed.update((typed) => new Map([...typed].filter(([name]) => !names.has(name))));
  }

  lock(columns: readonly string[]): void {
    this.locked.set(columns);
  }

  clear(): void {
    this.typed.set(new Map());
    this.begun.set(new Map());
    this.locked.set([]);
  }
}

/**
 * The fields that change with a column. An item of a standard list has several, such as its id and its text: an edit of
 * one must not outlast the others.
 */
const namesOf = (column: string): string[] =>
  column.endsWith('_id') ? Object.keys(standardListFields(column.slice(0, -3))) : [column];
