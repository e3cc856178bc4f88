/*
 * Draws the progress of a promotion as figures, a bar and a row of circles. All of it is derived
 * from the two inputs `promo` and `progress`, so it moves along while quantities are typed. The
 * bar covers just the current stack and starts again with the next one, while the figures above it
 * count from zero.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PromotionType } from '../../../../database/entities/campaigns/campaign';
import type { Promo, PromoProgress } from '../../../../services/orders/promo-progress';
import { LANGUAGE_TAG } from '../../../../shared/pipes/language-tag';
import { numberText } from '../../../../shared/pipes/number-text';

/**
 * Partial on purpose: a type that is missing here is measured in money, and `unit` then takes the
 * currency.
 */
const UNITS: Partial<Record<number, string>> = {
  [PromotionType.QUANTITY]: 'orderDetail.salesPromo.infoPopUp.promoData.quantity',
  [PromotionType.VOLUME]: 'orderDetail.salesPromo.infoPopUp.promoData.volume',
};

/** How far a promotion has come: towards its next stack, and with a circle for each benefit that it can give. */
@Component({
  selector: 'app-promo-progress',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `@let progress = this.progress();
    <p>
      <span>
        {{ 'orderDetail.salesPromo.target' | translate }}:
        <strong>{{ text(progress.progress) }} / {{ text(progress.currentTarget) }}</strong>
        {{ unit() | translate }} ({{ 'orderDetail.salesPromo.max' | translate }} {{ text(progress.maxTarget) }})
      </span>
      <span>
        {{ 'orderDetail.salesPromo.benefits' | translate }}:
        <strong>{{ progress.orderedBenefits }} / {{ progress.allowedBenefits }}</strong>
      </span>
    </p>
    <div class="bar"><i [style.width.%]="share()"></i></div>
    <div class="slots" aria-hidden="true">
      @for (slot of slots(); track $index) {
        <i [class.earned]="slot.isEarned">{{ slot.isTaken ? '✓' : '' }}</i>
      }
    </div>`,
  styles: `
    :host {
      display: block;
      font-size: 0.9375rem;
      font-variant-numeric: tabular-nums;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 2px 16px;
      margin: 0 0 6px;
    }
    .bar {
      overflow: hidden;
      height: 8px;
      border-radius: 4px;
      background: #d5dce2;
    }
    .bar i {
      display: block;
      height: 100%;
      background: var(--ion-color-primary);
      transition: width 0.3s;
    }
    .slots {
      display: flex;
      flex-wrap: wrap;
      gap: 6px;
      margin-top: 8px;
    }
    .slots i {
      display: grid;
      place-items: center;
      width: 20px;
      height: 20px;
      border-radius: 50%;
      background: #b4bec7;
      color: #fff;
      font-size: 0.8125rem;
      font-style: normal;
      font-weight: 700;
    }
    .slots .earned {
      background: var(--ion-color-primary);
    }
  `,
})
export class PromoProgressComponent {
  private readonly language = inject(LANGUAGE_TAG);

  /**
   * May be null: there are then no circles, and the unit comes from the currency.
   */
  readonly promo = input.required<Promo | null>();
  readonly progress = input.required<PromoProgress>();
  /** The translation key of the currency in which a promotion by value is measured. */
  readonly currency = input<string | null>();

  /**
   * An empty currency key counts as missing too, hence `||` and not `??` before the last fallback.
   */
  protected readonly unit = computed(
    () => UNITS[this.promo()?.campaign.promotion_type_id ?? 0] ?? (this.currency() || 'common.na'),
  );
  /** In percent of the way from the last stack to the next. */
  protected readonly share = computed(() => {
    // `currentTarget` is counted from zero, not from the last stack. With 3 stacks reached, a
    // current target of 48 and a progress of 42, one stack is 48 / 4 = 12, and (42 - 36) / 12
    // fills the bar to 50 percent.
    const { progress, currentTarget, maxTarget, stacks } = this.progress();
    // At the maximum the bar stays full instead of starting again. A maximum of zero gives an
    // empty bar, and leaving here also avoids a division by zero.
    if (progress >= maxTarget) return maxTarget ? 100 : 0;
    const target = currentTarget / (stacks + 1);
    return ((progress - stacks * target) / target) * 100;
  });
  /**
   * One circle for each benefit at the stack limit: 2 benefits and a limit of 4 make 8. With 6
   * allowed and 3 ordered, the first six are coloured and the first three ticked.
   */
  protected readonly slots = computed(() => {
    // Without a promotion or with either number missing, the length is zero and no circle is
    // drawn.
    const { promotion_number_of_benefits: benefits, promotion_stack_limit: limit } = this.promo()?.campaign ?? {};
    const { allowedBenefits, orderedBenefits } = this.progress();
    return Array.from({ length: (benefits ?? 0) * (limit ?? 0) }, (_, place) => ({
      isEarned: place < allowedBenefits,
      isTaken: place < orderedBenefits,
    }));
  });

  /**
   * Rounds to two decimals at most, for the display alone. `share` works with the unrounded
   * amounts.
   */
  protected text(amount: number): string {
    return numberText(amount, this.language(), { maximumFractionDigits: 2 });
  }
}
