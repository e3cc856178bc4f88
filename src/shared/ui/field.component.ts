import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  ViewEncapsulation,
  type AfterContentChecked,
} from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import { plainNumber } from '../pipes/number-text';

const TYPED_INTO = 'ion-input, ion-textarea, input, textarea';
const CONTROLS = 'ion-input, ion-textarea, ion-select, ion-toggle, ion-checkbox, ion-range, input, select, textarea';

let fields = 0;

/**
 * A label with its value. Whatever stands in the element replaces the value in the same place, as a rule a control:
 * `<app-field label="accounts.form.name" [value]="account().name">@if (editing()) { <ion-input /> }</app-field>`.
 * A plain button with the chosen name is the control that opens a picker. `wide` gives the field a whole row; a phone
 * gives one to every long value, a tablet held upright two columns.
 */
@Component({
  selector: 'app-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [TranslatePipe],
  template: `<div class="label" [class.required]="required()" [id]="labelId">{{ labelText() }}</div>
    <div class="content"><ng-content /></div>
    @if (problem(); as problem) {
      <div class="hint">{{ problem | translate }}</div>
    } @else if (missing()) {
      <div class="hint">{{ labelText() }} {{ requiredText() }}</div>
    }
    @if (!replaced()) {
      <div class="value" [class.none]="!filled()">
        @for (part of parts(); track $index) {
          <span>{{ part }}</span><wbr />
        } @empty {
          {{ empty() ? (empty()! | translate) : '–' }}
        }
      </div>
    }`,
  styleUrl: './field.component.scss',
  host: {
    '[class.wide]': 'wide()',
    '[class.long]': 'isLong()',
    '[class.missing]': 'missing() || !!problem()',
    '(click)': 'reachControl($event)',
  },
})
export class FieldComponent implements AfterContentChecked {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly texts = inject(TranslateService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private named: { control?: Element; text?: string } = {};

  /** A translation key or a text. */
  readonly label = input.required<string>();
  readonly value = input<string | number | null>();
  /** What an empty value says in place of a dash, by translation key. */
  readonly empty = input<string>();
  readonly wide = input(false, { transform: booleanAttribute });
  /** Marks a field that must be filled in. */
  readonly required = input(false, { transform: booleanAttribute });
  /** A save was refused because nothing stands here. */
  readonly missing = input(false, { transform: booleanAttribute });
  /** What is wrong with the value, by translation key. */
  readonly problem = input<string | null>();

  readonly labelId = `field-${fields++}`;
  private readonly translated = computed(() => this.texts.translate(this.label()));
  readonly labelText = computed(() => this.translated()());
  protected readonly requiredText = computed(
    () => this.texts.instant('stdlistitems.selectionattendeetypes.required') as string,
  );
  private readonly valueText = computed(() => {
    const value = this.value();
    return typeof value === 'number' ? plainNumber(value, this.language()) : (value ?? '');
  });
  protected readonly filled = computed(() => this.valueText() !== '');
  /** The text in pieces: a long address of a page or of mail goes on in the next line after "@" or "/". */
  protected readonly parts = computed(() =>
    this.filled()
      ? this.valueText()
          .match(/[^@/]*[@/]*/g)!
          .filter(Boolean)
      : [],
  );
  protected readonly replaced = signal(false);
  private readonly typed = signal(false);
  /** What is typed does not change the place of its field. */
  protected readonly isLong = linkedSignal<string | undefined, boolean>({
    source: () => (this.typed() ? undefined : this.valueText()),
    computation: (text, before) => (text === undefined ? !!before?.value : needsWholeRow(text)),
  });

  ngAfterContentChecked(): void {
    // An `@if` that shows nothing leaves only a comment, and the element counts as empty.
    const content = this.host.querySelector(':scope > .content:not(:empty)');
    this.replaced.set(!!content);
    this.typed.set(!!content && !!this.control());
    if (content) this.nameControl(content);
  }

  /** A control is no higher than the value that it replaces: its label takes the taps that miss it. */
  protected reachControl({ target }: Event): void {
    if (!(target as Element).matches('.label')) return;
    const control = this.control();
    if (control?.matches(TYPED_INTO)) this.focusControl();
    else control?.click();
  }

  focusControl(): void {
    const control = this.control();
    control?.scrollIntoView({ block: 'center' });
    if (control?.setFocus) control.setFocus();
    else control?.focus();
  }

  private control(): (HTMLElement & { setFocus?(): void }) | null {
    return this.host.querySelector(`:scope > .content :is(${CONTROLS}, button:not(.link))`);
  }

  /** The controls of the UI kit hide their inner element, so a label cannot point to it. */
  private nameControl(content: Element): void {
    const control = content.querySelector(`${CONTROLS}, :scope > button`);
    const text = this.labelText();
    if (!control || (control === this.named.control && text === this.named.text)) return;
    this.named = { control, text };
    if (control.matches('button')) {
      // Its own text is the value and must be read too.
      control.id ||= `${this.labelId}-value`;
      control.setAttribute('aria-labelledby', `${this.labelId} ${control.id}`);
    } else {
      control.setAttribute('aria-label', text);
      if (this.required()) control.setAttribute('aria-required', 'true');
    }
  }
}

/** On half the width of a phone these break within a word, or take many lines. */
const needsWholeRow = (text: string) => text.length > 60 || /\S{18}/.test(text);
