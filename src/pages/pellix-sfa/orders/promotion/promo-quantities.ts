import { computed, signal } from '@angular/core';
import type { DirectOrderProduct } from '../../../../database/entities/orders/direct-order-product';
import type { Product } from '../../../../database/entities/products/product';
import type { PickedProduct } from '../../../../services/orders/direct-order-product.service';
import { isWholePacks } from '../../../../services/orders/packs';
import { promoProgress, type CountedLine, type Promo } from '../../../../services/orders/promo-progress';
import { spreadQuantity } from './spread-quantity';

/** What has to be ordered, and what is given for it. */
export type PromoKind = 'criteria' | 'benefits';

interface Typed {
  quantity: number;
  /** The last quantity that was whole packs. Progress is measured by it while a broken one is typed. */
  counted: number;
  /** Missing where nobody typed the quantity, but the benefit was taken away. */
  product?: Product;
}
/** By product id. */
type TypedOf = Record<PromoKind, ReadonlyMap<number, Typed>>;

const NOTHING: TypedOf = { criteria: new Map(), benefits: new Map() };

const linesOf = <Line extends CountedLine>(lines: readonly Line[], kind: PromoKind, productId?: number) =>
  lines.filter(
    (line) => !!line.is_benefit === (kind === 'benefits') && (productId === undefined || line.product_id === productId),
  );

/** The quantities of an order's promotion while somebody changes them, and how far they bring it. */
export class PromoQuantities {
  private readonly typed = signal(NOTHING);
  private readonly own: DirectOrderProduct[];
  private readonly others: DirectOrderProduct[];

  readonly progress = computed(() => this.reached(this.typed()));
  readonly isChanged = computed(() => this.changed('criteria').length + this.changed('benefits').length > 0);
  readonly isWrong = computed(() =>
    [...this.changed('criteria'), ...this.changed('benefits')].some(({ quantity, counted }) => quantity !== counted),
  );

  /** `lines` are those of the order and of all that share its promotion. */
  constructor(
    private readonly promo: Promo | null,
    lines: readonly DirectOrderProduct[],
    orderUuid: string,
  ) {
    this.own = lines.filter((line) => line.direct_order_uuid === orderUuid);
    this.others = lines.filter((line) => line.direct_order_uuid !== orderUuid);
  }

  quantityOf(kind: PromoKind, { id }: Product): number {
    return this.typed()[kind].get(id!)?.quantity ?? this.stored(kind, id!);
  }

  /** The products of which the order had some when it was read. */
  orderedIds(kind: PromoKind): number[] {
    return linesOf(this.own, kind).map((line) => line.product_id);
  }

  /** What differs from the order as it was read. */
  changed(kind: PromoKind): (Typed & { productId: number })[] {
    return [...this.typed()[kind]]
      .map(([productId, typed]) => ({ ...typed, productId }))
      .filter(({ productId, quantity }) => quantity !== this.stored(kind, productId));
  }

  /** Whether the promotion allows no further pack of a benefit. */
  isFull(product: Product): boolean {
    return this.mostOf(product) <= this.quantityOf('benefits', product);
  }

  /**
   * No more benefits can be chosen than are allowed. When a change takes some of these away, all have to be chosen anew:
   * the answer is whether it did.
   */
  choose(kind: PromoKind, product: Product, wanted: number): boolean {
    const id = product.id!;
    const quantity = kind === 'benefits' ? Math.min(wanted, this.mostOf(product)) : wanted;
    const isWhole = !quantity || isWholePacks(quantity, product.pack_size);
    const counted = isWhole ? quantity : this.counted(this.typed(), kind, id);
    const typed = {
      ...this.typed(),
      [kind]: new Map(this.typed()[kind]).set(id, { quantity, counted, product }),
    };
    const { allowedBenefits, orderedBenefits } = this.reached(typed);
    const losesBenefits = allowedBenefits < this.progress().allowedBenefits && allowedBenefits < orderedBenefits;
    this.typed.set(losesBenefits ? { ...typed, benefits: this.noBenefits() } : typed);
    return losesBenefits;
  }

  /**
   * What has to be written for the quantities that differ. `stored` are the order's lines as they are now, the newest
   * first; a product without one stands in `added`.
   */
  changesOf(stored: readonly DirectOrderProduct[]) {
    const added: Record<PromoKind, PickedProduct[]> = { criteria: [], benefits: [] };
    const spread = (['criteria', 'benefits'] as const).flatMap((kind) =>
      this.changed(kind).map(({ productId, product, quantity }) => {
        const lines = linesOf(stored, kind, productId);
        if (!lines.length && product && quantity) added[kind].push({ ...product, quantity });
        return spreadQuantity(lines, quantity);
      }),
    );
    return { added, lines: spread.flatMap(({ lines }) => lines), removed: spread.flatMap(({ removed }) => removed) };
  }

  cancel(): void {
    this.typed.set(NOTHING);
  }

  /** In whole packs, beside all other benefits. */
  private mostOf({ id, pack_size }: Product): number {
    const { allowedBenefits, orderedBenefits } = this.progress();
    const room = allowedBenefits - orderedBenefits + this.counted(this.typed(), 'benefits', id!);
    const pack = pack_size || 1;
    return Math.max(0, Math.floor(room / pack) * pack);
  }

  private noBenefits(): TypedOf['benefits'] {
    return new Map(linesOf(this.own, 'benefits').map((line) => [line.product_id, { quantity: 0, counted: 0 }]));
  }

  private reached(typed: TypedOf) {
    const lines = (['criteria', 'benefits'] as const).flatMap((kind) => {
      const ids = new Set([...linesOf(this.own, kind).map((line) => line.product_id), ...typed[kind].keys()]);
      const is_benefit = kind === 'benefits' ? 1 : 0;
      return [...ids].map((id) => ({ product_id: id, quantity: this.counted(typed, kind, id), is_benefit }));
    });
    return promoProgress(this.promo, [...this.others, ...lines]);
  }

  private counted(typed: TypedOf, kind: PromoKind, productId: number): number {
    return typed[kind].get(productId)?.counted ?? this.stored(kind, productId);
  }

  private stored(kind: PromoKind, productId: number): number {
    return linesOf(this.own, kind, productId).reduce((sum, { quantity }) => sum + quantity, 0);
  }
}
