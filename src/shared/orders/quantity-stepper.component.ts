import { booleanAttribute, ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { isWholePacks, stepByPack } from '../../services/orders/packs';
import { typedValue } from '../pages/field-value';
import { steppedNumber } from './stepped-number';

const WITH_FRACTION = /^\d{1,9}([.,]\d*)?$/;
/** Whoever types more digits has mistyped. */
const LARGEST = 999_999_999;

/**
 * A quantity that is typed or moves by whole packs; one that is not whole packs is marked. It tells each new quantity,
 * which its screen stores and hands back. Down to nothing it only asks: the old quantity stands until the screen agrees.
 */
@Component({
  selector: 'app-quantity-stepper',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `@if (readonly()) {
      <span [class.wrong]="isWrong()">{{ shown() }}</span>
    } @else {
      <button
        type="button"
        [attr.aria-label]="'orders.quantity.less' | translate"
        [disabled]="disabled() || shown() === 0"
        (click)="step(-1)"
      >
        −
      </button>
      <input
        inputmode="numeric"
        autocomplete="off"
        [attr.aria-label]="'orders.quantity.label' | translate"
        [attr.aria-invalid]="isWrong()"
        [class.wrong]="isWrong()"
        [disabled]="disabled() || full()"
        [value]="typed() ?? shown()"
        (focus)="field.setSelectionRange(0, field.value.length)"
        (input)="type(field.value)"
        (blur)="take(field.value)"
        (keydown.enter)="field.blur()"
        #field
      />
      <button
        type="button"
        [attr.aria-label]="'orders.quantity.more' | translate"
        [disabled]="disabled() || full()"
        (click)="step(1)"
      >
        +
      </button>
    }`,
  styleUrl: './stepper.scss',
})
export class QuantityStepperComponent {
  readonly quantity = input.required<number | null | undefined>();
  /** How many one step is; 1 where products are not sold in packs. */
  readonly pack = input.required<number | null | undefined>();
  readonly readonly = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  /** No more is allowed, only less. */
  readonly full = input(false, { transform: booleanAttribute });
  /** Tells each number while it is typed, and an empty field as 0; otherwise what stands there when it is left. */
  readonly live = input(false, { transform: booleanAttribute });
  /** Cuts fractions off: 2.7 is 2. An empty field then never counts as 0. */
  readonly cut = input(false, { transform: booleanAttribute });
  readonly changed = output<number>();

  private readonly stepped = steppedNumber(
    () => this.quantity(),
    (quantity) => this.changed.emit(quantity),
  );
  protected readonly shown = this.stepped.shown;
  /** The quantity before somebody began to type. */
  private before?: number;
  /** The text in the field while somebody types: a reload leaves it alone. */
  protected readonly typed = signal<string | null>(null);
  protected readonly isWrong = computed(() => this.shown() > 0 && !isWholePacks(this.shown(), this.pack()));

  protected step(step: 1 | -1): void {
    // On some devices a tap on a button leaves the cursor in the field.
    const typed = this.typed();
    if (typed !== null) this.take(typed);
    this.tell(stepByPack(this.shown(), this.pack(), step));
  }

  protected type(text: string): void {
    this.before ??= this.shown();
    this.typed.set(text);
    if (this.live()) this.tell(this.read(text));
  }

  /** The typing is done. Where the text is no quantity, the one before it comes back. */
  protected take(text: string): void {
    this.tell(this.read(text));
    this.typed.set(null);
    this.before = undefined;
  }

  private read(text: string): number {
    const typed = text.trim();
    if (this.live() && !this.cut() && !typed) return 0;
    const number = typedValue('number', typed);
    if (typeof number === 'number' && number >= 0 && number <= LARGEST) return number;
    return this.cut() && WITH_FRACTION.test(typed) ? Number.parseInt(typed) : (this.before ?? this.shown());
  }

  private tell(quantity: number): void {
    this.stepped.tell(quantity, quantity === 0);
  }
}
