import { computed, DestroyRef, ElementRef, inject, linkedSignal, signal } from '@angular/core';
import { UtilityService } from '../../core/utility.service';
import { isClosing } from '../pickers/own-modal';
import { isMissing, requiredOf, type EditedValues, type RequiredFields } from './edited-values';
import { keepInput } from './kept-input';
import { UnsavedInputService, type OpenForm } from './unsaved-input.service';

export interface EditedCopyOptions<Values extends object> {
  /** What the form begins with. It stays as it is: the form changes a copy. */
  values: () => Values;
  /** The values after a tap on Clear. Without it the form has no such button. */
  empty?: () => Values;
  required?: RequiredFields<Values>;
  readonly?: () => boolean;
  /** Told when something is missing, by translation key; with null the marks at the fields say enough. */
  incomplete?: string | null;
  /**
   * For a form in which much is typed: what it is about, such as the uuid of a record, as soon as `values` are complete.
   * What was typed comes back when the system has ended the app.
   */
  keptFor?: () => string | undefined;
  /**
   * Takes the values, as a rule by closing the modal with them. When it fails the user is told, and the input stays.
   * `until` is aborted when the user leaves: a save that still waits for something before it writes has to give up
   * then.
   */
  save: (values: Values, until: AbortSignal) => unknown;
}

/** For comparing values. An empty text counts as no value, so typing something and deleting it again is no change. */
const contentOf = (values: object) =>
  JSON.stringify(values, (_, value: unknown) => (value === '' ? undefined : (value ?? undefined)));

/** Values that a form edits and gives back as a whole, such as a filter. For a record of a table take `recordEditor`. */
export class EditedCopy<Values extends object> implements EditedValues<Values>, OpenForm {
  private readonly utility = inject(UtilityService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  private readonly start = computed(() => this.options.values());
  private readonly values = linkedSignal(() => ({ ...this.start() }));
  private readonly saving = signal(false);
  private readonly refused = signal(0);
  /** The modal is closing with the values, so nothing is unsaved any more. */
  private readonly isTaken = signal(false);
  private saves = new AbortController();
  private readonly incomplete: string | null;

  readonly record = this.values.asReadonly();
  readonly isReadonly = computed(() => !!this.options.readonly?.());
  readonly isEditing = computed(() => !this.isReadonly());
  readonly isSaving = this.saving.asReadonly();
  readonly isChanged = computed(() => !this.isTaken() && contentOf(this.values()) !== contentOf({ ...this.start() }));
  readonly refusals = this.refused.asReadonly();
  readonly requiredFields = computed(() => requiredOf(this.options.required, this.values()));
  readonly missingFields = computed(() => this.requiredFields().filter((name) => isMissing(this.values()[name])));
  readonly clear?: () => void;

  constructor(private readonly options: EditedCopyOptions<Values>) {
    const { empty, keptFor, incomplete = 'records.incomplete' } = options;
    this.incomplete = incomplete;
    if (empty) this.clear = () => this.values.set({ ...empty() });
    const destroyed = inject(DestroyRef);
    destroyed.onDestroy(() => this.giveUp());
    inject(UnsavedInputService).watch(this, destroyed);
    if (!keptFor) return;
    keepInput<Partial<Values>>({
      name: keptFor,
      isChanged: this.isChanged,
      typed: () => this.changes(),
      isReady: this.isEditing,
      restore: (typed) => this.merge(typed),
    });
  }

  change<Name extends keyof Values>(name: Name, value: Values[Name]): void {
    this.merge({ [name]: value });
  }

  merge(values: object): void {
    if (!this.isEditing()) return;
    this.values.update((before) => ({ ...before, ...values }));
    if (this.refused() && !this.missingFields().length) this.utility.endNotices([this.incomplete]);
  }

  stores(): boolean {
    return true;
  }

  cancel(): void {
    this.values.set({ ...this.start() });
  }

  giveUp(): void {
    this.saves.abort();
    this.saves = new AbortController();
  }

  private changes(): Partial<Values> {
    const [before, now] = [this.start(), this.values()];
    const names = Object.keys(now) as (keyof Values)[];
    const changed = names.filter((name) => JSON.stringify(now[name]) !== JSON.stringify(before[name]));
    return Object.fromEntries(changed.map((name) => [name, now[name]])) as Partial<Values>;
  }

  /** Gives the values on, unless something is missing. Never twice at a time. */
  async save(): Promise<void> {
    if (this.saving() || this.isReadonly()) return;
    if (this.missingFields().length) {
      this.refused.update((times) => times + 1);
      if (this.incomplete) this.utility.presentI18nToast({ key: this.incomplete, color: 'danger' });
      return;
    }
    this.saving.set(true);
    try {
      await this.options.save(this.values(), this.saves.signal);
      this.isTaken.set(isClosing(this.host));
      this.utility.endNotices([this, this.incomplete]);
      this.refused.set(0);
    } catch (error) {
      void this.utility.handleError(error, 'form', undefined, this);
    } finally {
      this.saving.set(false);
    }
  }
}

/** Call it where a field of the modal is declared. */
export const editedCopy = <Values extends object>(options: EditedCopyOptions<Values>) => new EditedCopy(options);
