/*
 * Marks a line of an order with its part in the promotion. A benefit gets a plain badge, and a
 * product that the promotion asks for gets one with the amount reached, the amount to reach and a
 * tone for whether that is enough. Other lines get none. The amounts belong to the order as a
 * whole, so the criteria lines of one order all show the same numbers.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PromotionType } from '../../../../database/entities/campaigns/campaign';
import type { DirectOrderProduct } from '../../../../database/entities/orders/direct-order-product';
import type { Promo, PromoProgress } from '../../../../services/orders/promo-progress';
import { LANGUAGE_TAG } from '../../../../shared/pipes/language-tag';
import { numberText } from '../../../../shared/pipes/number-text';
import { BadgeComponent } from '../../../../shared/ui/badge.component';

/** The promotion of an order, and how far its lines have brought it. */
export interface OrderPromo {
  /**
   * With null, no line can count as a criterion; a benefit line is still marked, since that
   * depends on the line alone.
   */
  promo: Promo | null;
  progress: PromoProgress;
}

/** Says of a line that the promotion gives it, or asks for it and how much is still missing. */
@Component({
  selector: 'app-line-promo',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, TranslatePipe],
  template: `@if (line().is_benefit) {
      <app-badge>{{ 'orderDetail.salesPromo.promotionBenefit' | translate }}</app-badge>
    } @else if (reached(); as reached) {
      <app-badge [tone]="reached.isEnough ? 'good' : 'bad'">
        {{ 'orderDetail.salesPromo.promotionCriteria' | translate }} {{ reached.text }}
      </app-badge>
    }`,
  styles: `
    app-badge {
      display: block;
      width: fit-content;
      margin-bottom: 4px;
    }
  `,
})
export class LinePromoComponent {
  private readonly language = inject(LANGUAGE_TAG);

  readonly line = input.required<Pick<DirectOrderProduct, 'product_id' | 'is_benefit'>>();
  /**
   * Must be bound, but may be undefined while there is nothing to tell of a promotion.
   */
  readonly orderPromo = input.required<OrderPromo | undefined>();

  protected readonly reached = computed(() => {
    // Two defaults work together: a missing orderPromo becomes an empty object, and its missing
    // progress then becomes NOTHING. Both amounts are therefore numbers, and the missing promo
    // ends the matter in the next step.
    const { promo, progress: { progress, currentTarget } = NOTHING } = this.orderPromo() ?? {};
    // A promotion without a target, or with a target of 0, has nothing to be reached, so its
    // criteria get no badge.
    if (!promo?.campaign.promotion_target || !promo.criteria.has(this.line().product_id)) return null;
    // A promotion by value shows two decimals throughout, others only those that are there: 12.5
    // of 100 reads 12.50 / 100.00 by value and 12.5 / 100 otherwise, with the separators of the
    // language.
    const digits = promo.campaign.promotion_type_id === PromotionType.VALUE ? 2 : 0;
    const text = (amount: number) =>
      numberText(amount, this.language(), { minimumFractionDigits: digits, maximumFractionDigits: 2 });
    // The comparison uses the amounts themselves, not the rounded texts, and reaching the target
    // exactly is enough.
    return { text: `${text(progress)} / ${text(currentTarget)}`, isEnough: progress >= currentTarget };
  });
}

/**
 * Stands below the class that uses it, which works because reached reads it only when an instance
 * computes its value.
 */
const NOTHING = { progress: 0, currentTarget: 0 };
