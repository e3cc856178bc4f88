import { computed, DestroyRef, inject, signal } from '@angular/core';
import type { Product } from '../../../../database/entities/products/product';
import type { ProductColor } from '../../../../database/entities/products/product-color';
import type { PickedProduct } from '../../../../services/orders/direct-order-product.service';
import { isWholePacks } from '../../../../services/orders/packs';
import { keepInput } from '../../../../shared/pages/kept-input';
import { UnsavedInputService, type OpenForm } from '../../../../shared/pages/unsaved-input.service';

interface ChosenProduct {
  product: Product;
  quantity: number;
  color?: ProductColor;
}

/** The products that got a quantity. They stay while the list is searched and narrowed. */
export class ChosenProducts implements OpenForm {
  private readonly chosen = signal<ReadonlyMap<number, ChosenProduct>>(new Map());

  readonly count = computed(() => this.chosen().size);
  readonly isChanged = computed(() => this.count() > 0);
  readonly isSaving = signal(false).asReadonly();
  /** Those whose quantity is not whole packs. */
  readonly wrong = computed(() =>
    [...this.chosen().values()]
      .filter(({ product, quantity }) => !isWholePacks(quantity, product.pack_size))
      .map(({ product }) => product),
  );

  /** `order` gives the uuid of the order. */
  constructor(order: () => string) {
    inject(UnsavedInputService).watch(this, inject(DestroyRef));
    keepInput({
      name: order,
      isChanged: this.isChanged,
      typed: this.chosen,
      isReady: () => true,
      restore: (before) => this.chosen.update((now) => new Map([...before, ...now])),
    });
  }

  quantityOf({ id }: Product): number {
    return this.chosen().get(id!)?.quantity ?? 0;
  }

  colorOf({ id }: Product): string | undefined {
    return this.chosen().get(id!)?.color?.name;
  }

  /** Nothing of a product takes it off again. One that was chosen in a colour keeps it until it gets another. */
  choose(product: Product, quantity: number, color?: ProductColor): void {
    this.chosen.update((before) => {
      const chosen = new Map(before);
      if (quantity > 0) chosen.set(product.id!, { product, quantity, color: color ?? before.get(product.id!)?.color });
      else chosen.delete(product.id!);
      return chosen;
    });
  }

  cancel(): void {
    this.chosen.set(new Map());
  }

  /** By id, as lines are created. */
  picked(): PickedProduct[] {
    return [...this.chosen().values()]
      .map(({ product: { id, listprice, product_group_id }, quantity, color }) => ({
        id,
        listprice,
        product_group_id,
        quantity,
        product_color_id: color?.id,
      }))
      .sort((a, b) => a.id! - b.id!);
  }
}
