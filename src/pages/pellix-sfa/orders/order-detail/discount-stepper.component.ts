import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { discountOf } from '../../../../services/orders/order-amounts';
import { steppedNumber } from '../../../../shared/orders/stepped-number';
import { stepDiscount, typedDiscount } from './discount';

/** The discount of an order line: it shows and takes the total, and tells the part that the user grants. */
@Component({
  selector: 'app-discount-stepper',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<button
      type="button"
      [attr.aria-label]="'orderDetail.lessDiscount' | translate"
      [disabled]="shown() === 0"
      (click)="step(-1)"
    >
      −
    </button>
    <input
      inputmode="decimal"
      autocomplete="off"
      [attr.aria-label]="('orderDetail.discount' | translate) + ' %'"
      [value]="typed() ?? total()"
      (focus)="field.setSelectionRange(0, field.value.length)"
      (input)="typed.set(field.value)"
      (blur)="take(field.value)"
      (keydown.enter)="field.blur()"
      #field
    />
    <button
      type="button"
      [attr.aria-label]="'orderDetail.moreDiscount' | translate"
      [disabled]="total() >= 100"
      (click)="step(1)"
    >
      +
    </button>`,
  styleUrl: '../../../../shared/orders/stepper.scss',
})
export class DiscountStepperComponent {
  /** What the user grants. */
  readonly user = input.required<number | null>();
  /** What a pricing rule gives. */
  readonly rule = input.required<number | null>();
  readonly changed = output<number>();

  private readonly stepped = steppedNumber(
    () => this.user(),
    (user) => this.changed.emit(user),
  );
  protected readonly shown = this.stepped.shown;
  protected readonly total = computed(() =>
    discountOf({ quantity: 1, user_discount_percentage: this.shown(), pricing_rule_discount_percentage: this.rule() }),
  );
  /** The text in the field while somebody types: a reload leaves it alone. */
  protected readonly typed = signal<string | null>(null);

  protected step(step: 1 | -1): void {
    // On some devices a tap on a button leaves the cursor in the field.
    const typed = this.typed();
    if (typed !== null) this.take(typed);
    this.stepped.tell(stepDiscount({ user: this.shown(), rule: this.rule() ?? 0 }, step));
  }

  protected take(text: string): void {
    // Who only looks into the field changes nothing.
    const user = text === String(this.total()) ? undefined : typedDiscount(text, this.rule() ?? 0);
    if (user !== undefined) this.stepped.tell(user);
    this.typed.set(null);
  }
}
