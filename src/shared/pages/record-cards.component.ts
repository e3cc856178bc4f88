/*
 * Turns a table of cards into texts or controls, and reads from one editor what they need: the
 * record with its edits, the edit mode, the missing fields and the refusals. Its own state is only
 * the last typed text and the field in which the user is typing. What is typed, picked, chosen or
 * taken back from storage runs through take, which merges it into the editor and then adds the
 * values that follow from it. The methods for showing then read the changed record. Without a
 * record, no card is shown and nothing can be typed.
 */
import {
  afterNextRender,
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { HasPermissionDirective } from '../../session/has-permission.directive';
import { Permission } from '../../session/permission';
import { PickerService } from '../pickers/picker.service';
import { BadgeComponent } from '../ui/badge.component';
import { CardComponent } from '../ui/card.component';
import { ChoiceService } from '../ui/choice.service';
import { DatePickerComponent } from '../ui/date-picker.component';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import { ListItemWords } from '../pipes/list-item-words';
import { plainNumber } from '../pipes/number-text';
import { FieldComponent } from '../ui/field.component';
import { FieldsComponent } from '../ui/fields.component';
import type { EditedValues } from './edited-values';
import { chosenValues, numberProblem, pickedValue, shownText, typedValue } from './field-value';
import { valuesOf } from './overtaken-edits';
import { standardListFields, type FieldKind, type RecordCard, type RecordField } from './record-field';
import { StoredValueComponent } from './stored-value.component';

/** How the controls for typed values differ. */
const KEYBOARDS: Partial<Record<FieldKind, { type: 'text' | 'number' | 'tel' | 'email' | 'url'; mode: string }>> = {
  // A field of type "number" gives nothing at all for a text that is no number, so nobody could tell the user about it.
  number: { type: 'text', mode: 'numeric' },
  decimal: { type: 'number', mode: 'decimal' },
  digits: { type: 'text', mode: 'numeric' },
  phone: { type: 'tel', mode: 'tel' },
  email: { type: 'email', mode: 'email' },
  link: { type: 'url', mode: 'url' },
};
/**
 * For each kind that has no line above, and for a field that names no kind.
 */
const TEXT = { type: 'text', mode: 'text' } as const;

/**
 * The fields of a record or of a form, card by card, as a table of the screen declares them. In edit mode they are
 * controls. What a save could not store fails at once, not when a user has typed it. `slot="second"` stands below the
 * first card.
 */
@Component({
  selector: 'app-record-cards',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BadgeComponent,
    CardComponent,
    DatePickerComponent,
    FieldComponent,
    FieldsComponent,
    HasPermissionDirective,
    IonInput,
    IonTextarea,
    IonToggle,
    StoredValueComponent,
    TranslatePipe,
  ],
  templateUrl: './record-cards.component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class RecordCardsComponent<Values extends object> {
  private readonly choices = inject(ChoiceService);
  private readonly injector = inject(Injector);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly pickers = inject(PickerService);
  private readonly texts = inject(TranslateService);
  private readonly words = inject(ListItemWords);

  readonly editor = input.required<EditedValues<Values>>();
  readonly cards = input.required<RecordCard<Values>[]>();

  protected readonly everybody = Permission.APP_DEFAULT;
  /**
   * Hands the cards on unchanged. As a computed value it throws where it is read, and it looks
   * again when the table or the editor is replaced. With a readonly editor nothing can be typed,
   * so nothing is checked.
   */
  protected readonly checked = computed(() => {
    const cards = this.cards();
    if (!this.editor().isReadonly()) for (const { fields } of cards) for (const field of fields) this.check(field);
    return cards;
  });
  /** What stands in a number field, which need not be written as the number is: "1.0" on the way to "1.05". */
  private readonly typed = signal<{ name?: string; text?: string }>({});
  /** The field in which the user is typing. An unfinished number is not marked as wrong: "44.0" may become "44.000". */
  protected readonly typing = signal<string | undefined>(undefined);
  private readonly shownFields = viewChildren(FieldComponent);
  private readonly overtaken = viewChildren<StoredValueComponent, ElementRef<HTMLElement>>(StoredValueComponent, { read: ElementRef }); // prettier-ignore

  constructor() {
    // Reading the refusals is what starts this again. The rest is untracked, so a problem that
    // comes or goes while the user types does not move the focus. It runs after rendering, when
    // the marks of a refused save are drawn. If no field is wrong, the first overtaken value is
    // scrolled into view instead.
    afterRenderEffect(() => {
      if (!this.editor().refusals()) return;
      untracked(() => {
        const wrong = this.shownFields().find((field) => field.missing() || field.problem());
        if (wrong) wrong.focusControl();
        else this.overtaken()[0]?.nativeElement.scrollIntoView({ block: 'center' });
      });
    });
  }

  /**
   * A card or field without its own condition is visible as soon as there is a record.
   */
  protected isShown({ shown }: Pick<RecordCard<Values>, 'shown'>): boolean {
    const record = this.editor().record();
    return !!record && (shown?.(record, this.editor().isEditing()) ?? true);
  }

  protected isTyped({ onlyShown, locked }: RecordField<Values>): boolean {
    const record = this.editor().record();
    if (!record || !this.editor().isEditing() || onlyShown) return false;
    // A function is asked with the record as edited so far, so another field can lock or open this
    // one.
    return typeof locked === 'function' ? !locked(record) : !locked;
  }

  protected isRequired(field: RecordField<Values>): boolean {
    return this.isTyped(field) && this.editor().requiredFields().includes(columnOf(field));
  }

  /**
   * An empty form is not marked all over from the start: the marks wait for the first refusal.
   */
  protected isMissing(field: RecordField<Values>): boolean {
    return (
      this.isTyped(field) && this.editor().refusals() > 0 && this.editor().missingFields().includes(columnOf(field))
    );
  }

  /**
   * The field's own check comes first, and the number is judged only if that finds nothing. A
   * number that is still being typed is left alone until a save has been refused.
   */
  protected problem(field: RecordField<Values>): string | null | undefined {
    const record = this.editor().record();
    if (!record || !this.isTyped(field)) return null;
    const isUnfinished = this.typing() === field.name && !this.editor().refusals();
    const isNumber = field.kind === 'number' && !isUnfinished;
    return field.problem?.(record) ?? (isNumber ? numberProblem(record[field.name]) : null);
  }

  protected value({ name }: RecordField<Values>): unknown {
    return this.editor().record()?.[name];
  }

  protected text(field: RecordField<Values>, record = this.editor().record()): string {
    const shown = record && this.words.in(record);
    if (shown && field.text) return field.text(shown);
    // With the option empty, a 0 or an empty text counts as nothing entered: it becomes null
    // before it is formatted.
    if (!field.choices) {
      const value = shown?.[field.name];
      const stored = field.empty ? value || null : value;
      return typeof stored === 'number' ? plainNumber(stored, this.language()) : shownText(field.kind, stored);
    }
    const value = record?.[field.name];
    const choices = this.choicesOf(field);
    // Several values are kept in one text, so they are taken apart first. The texts come out in
    // the order of the choices, not in the order in which they were chosen.
    const chosen = field.several ? chosenValues(value, choices) : [value];
    return choices
      .filter((choice) => !choice.isHeading && chosen.includes(choice.value))
      .map(({ text }) => this.texts.instant(text))
      .join(', ');
  }

  /** What is stored, where the user has to see it beside what he typed. */
  protected stored(field: RecordField<Values>): { text: string } | undefined {
    // An editor need not offer these two. Without them nothing appears beside the field.
    const { storedRecord, overtaken } = this.editor();
    const names = overtaken?.();
    // A list field may be named after its text while the edit goes by its key: country_value also
    // counts as overtaken when country_id is.
    if (!this.editor().isEditing() || (!names?.has(field.name) && !names?.has(columnOf(field)))) return undefined;
    if (field.kind === 'flag') return { text: this.texts.instant(storedRecord?.()?.[field.name] ? 'common.yes' : 'common.no') as string }; // prettier-ignore
    return { text: this.text(field, storedRecord?.()) };
  }

  /** As if the user had typed it. */
  protected takeStored(field: RecordField<Values>): void {
    const { name, list } = field;
    // A list choice can fill more than one field, so all of them are taken back together. Only the
    // keys are used here, which is why no item is passed. For country_value the prefix is country.
    const names = list ? Object.keys(standardListFields(name.replace(/_value$/, ''))) : [name];
    this.take(field, Object.fromEntries(valuesOf(this.editor().storedRecord?.(), names)));
  }

  protected badge({ badge }: RecordField<Values>) {
    const record = this.editor().record();
    return record && badge?.(record);
  }

  protected control({ list, pick, choices, kind }: RecordField<Values>) {
    if (list || pick || choices) return 'choice';
    if (kind === 'day' || kind === 'time' || kind === 'day of time') return 'date';
    return kind;
  }

  protected keyboard({ kind = 'text' }: RecordField<Values>) {
    return KEYBOARDS[kind] ?? TEXT;
  }

  /**
   * The text stays as typed while it still means the value in the record. Once that value has
   * changed in another way, as by takeStored, the two differ and the record wins.
   */
  protected typedText(field: RecordField<Values>): string {
    const { name, text } = this.typed();
    const value = this.value(field);
    return name === field.name && typedValue(field.kind, text) === value ? text! : String(value ?? '');
  }

  protected type(field: RecordField<Values>, text: string | null | undefined): void {
    this.typed.set({ name: field.name, text: text ?? '' });
    this.typing.set(field.name);
    this.change(field, typedValue(field.kind, text));
  }

  /** As the date picker takes it: a day must not be converted. */
  protected date(field: RecordField<Values>): string {
    // A day loses its time, so "2026-03-05 08:00:00" gives "2026-03-05". A missing value gives an
    // empty text.
    const value = String(this.value(field) ?? '');
    return field.kind === 'day' ? value.slice(0, 10) : value;
  }

  protected limits({ between }: RecordField<Values>) {
    const record = this.editor().record();
    return record && between?.(record);
  }

  protected pickDate(field: RecordField<Values>, picked: string): void {
    this.change(field, pickedValue(field.kind, picked, this.value(field)));
  }

  protected change(field: RecordField<Values>, value: unknown): void {
    this.take(field, { [field.name]: value });
  }

  protected open({ open }: RecordField<Values>): void {
    const record = this.editor().record();
    if (record) open?.(record);
  }

  /**
   * A field's own picker goes before a standard list, and that before fixed choices. An answer of
   * undefined changes nothing, whichever of them gave it.
   */
  protected async choose(field: RecordField<Values>): Promise<void> {
    const record = this.editor().record()!;
    const { name, label, list, only, pick, several } = field;
    if (pick) {
      this.take(field, await pick(this.pickers, record));
    } else if (list) {
      const item = await this.pickers.pickStandardListItem(list, label, only?.(record)?.map(String));
      this.take(field, item && standardListFields(name.replace(/_value$/, ''), item));
    } else {
      const value = this.value(field);
      const choices = this.choicesOf(field);
      const selection = several ? chosenValues(value, choices) : [value];
      const chosen = await this.choices.choose(choices, { title: label, several, selection });
      // Several values become one JSON text, which chosenValues takes apart again. A selection
      // that was emptied gives "[]", which is a change as well.
      if (chosen) this.change(field, several ? JSON.stringify(chosen) : chosen[0]);
    }
  }

  /** Takes what was typed or chosen as edits, then the values that follow from it. */
  protected take({ also }: RecordField<Values>, values: object | undefined): void {
    if (!values) return;
    // Merged before the field is asked for more, so that it sees the record with the new values.
    // If it answers at once, both are merged together and its answer wins: { a: 1 } followed by {
    // a: 2 } ends as 2.
    this.editor().merge(values);
    const more = also?.(this.editor().record()!);
    if (more instanceof Promise) {
      // Not before the next drawing: a toggle that is turned back at once would not notice, and stay as the user left
      // it.
      const drawn = new Promise<void>((resolve) => afterNextRender(resolve, { injector: this.injector }));
      // Either may be ready first, so the later values wait for both.
      void Promise.all([more, drawn]).then(([later]) => this.editor().merge(later));
    } else if (more) this.editor().merge({ ...values, ...more });
  }

  private choicesOf({ choices }: RecordField<Values>) {
    const record = this.editor().record();
    return (record && choices?.(record)) ?? [];
  }

  private check(field: RecordField<Values>): void {
    // A function in locked is no exemption, since it may open the field later. Lists and pickers
    // are exempt because they merge what was chosen, not a text typed under the field's name.
    const isTyped = !field.onlyShown && field.locked !== true && !field.list && !field.pick;
    if (isTyped && !this.editor().stores(field.name)) {
      throw new Error(
        `"${field.name}" can be typed into, but is neither a column nor an accessor: a save would lose it.`,
      );
    }
  }
}

/**
 * Required, missing and overtaken fields are looked up by column. A column that is given wins, a
 * list field country_value goes by country_id, and others go by their own name.
 */
const columnOf = <Values>({ name, column, list }: RecordField<Values>): string =>
  column ?? (list ? name.replace(/_value$/, '_id') : name);
