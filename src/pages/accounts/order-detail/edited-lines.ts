import { computed, inject, signal } from '@angular/core';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import type { DirectOrderProduct } from '../../../database/entities/orders/direct-order-product';
import type { Product } from '../../../database/entities/products/product';
import { joinById, NOT_DELETED } from '../../../database/where-query';
import { DirectOrderProductService } from '../../../services/orders/direct-order-product.service';
import { DirectOrderService } from '../../../services/orders/direct-order.service';
import { liveRead } from '../../../shared/lists/live-read';

/** A line with its product; none of the product's values are there when it is not on this device. */
export type ProductLine = DirectOrderProduct & {
  [Name in 'name' | 'native_name' | 'sap_vmsta' | 'listprice' | 'listprice_currency' as `product_${Name}`]:
    Product[Name] | null;
};

const PRODUCT = joinById('products', ['product']);

/** The lines of an order. Products are added at once; quantities wait for the save of the order. */
export class EditedLines {
  private readonly lineService = inject(DirectOrderProductService);
  private readonly orders = inject(DirectOrderService);
  /** Quantities that differ from the stored ones, by the uuid of their line. */
  readonly typed = signal<ReadonlyMap<string, number>>(new Map());
  private readonly stored = liveRead({
    read: () => this.read(this.order()),
    tables: ['direct_order_products', 'products'],
  });

  readonly state = this.stored.state;
  readonly reload = this.stored.reload;
  private readonly lines = computed(() =>
    (this.stored.value() ?? []).map((line) => ({ line, product: productOf(line) })),
  );
  readonly rows = computed(() =>
    this.lines().map(({ line, product }) => ({
      line,
      product,
      quantity: this.typed().get(line.uuid) ?? line.quantity,
    })),
  );
  readonly totals = computed(() => totalsOf(this.rows()));
  readonly isChanged = computed(() => this.typed().size > 0);

  /** `order` gives the uuid of the order. */
  constructor(private readonly order: () => string | undefined) {}

  async add({ id, uuid }: DirectOrder, products: Product[]): Promise<void> {
    await this.lineService.upsertLocalP(
      products.map((product) => ({
        direct_order_id: id,
        direct_order_uuid: uuid,
        product_id: product.id,
        quantity: 1,
      })),
    );
    await this.reload();
  }

  change({ uuid, quantity: stored }: ProductLine, quantity: number): void {
    this.typed.update((typed) => {
      const next = new Map(typed);
      if (quantity === stored) next.delete(uuid);
      else next.set(uuid, quantity);
      return next;
    });
  }

  /** Stores the quantities together with the changed columns of the order. */
  async save(order: object): Promise<void> {
    await this.orders.saveWithLines(order, this.typed());
    await this.reload();
    // What was typed while the lines were written waits for the next save.
    const stored = new Map(this.stored.value()?.map(({ uuid, quantity }) => [uuid, quantity]));
    this.typed.update(
      (typed) => new Map([...typed].filter(([uuid, quantity]) => stored.has(uuid) && stored.get(uuid) !== quantity)),
    );
  }

  cancel(): void {
    this.typed.set(new Map());
  }

  private read(uuid: string | undefined): Promise<ProductLine[]> {
    const rules = [{ property: 'direct_order_uuid', operator: '=', value: uuid }, NOT_DELETED];
    return this.lineService.findLocalWhereP({ condition: 'AND', rules }, PRODUCT) as Promise<ProductLine[]>;
  }
}

function productOf({ product_name: name, product_native_name, product_sap_vmsta }: ProductLine) {
  return name ? { name, native_name: product_native_name, sap_vmsta: product_sap_vmsta } : null;
}

type CountedLine = Pick<ProductLine, 'product_name' | 'product_listprice' | 'product_listprice_currency'>;

/** Prices of different currencies don't add up. A line whose product is missing counts nothing. */
export function totalsOf(rows: { line: CountedLine; quantity: number }[]) {
  const amounts = new Map<string, number>();
  let pieces = 0;
  for (const { line, quantity } of rows) {
    if (!line.product_name) continue;
    pieces += quantity;
    const currency = line.product_listprice_currency ?? '';
    amounts.set(currency, (amounts.get(currency) ?? 0) + quantity * (line.product_listprice ?? 0));
  }
  return { pieces, amounts: [...amounts].map(([currency, amount]) => ({ currency, amount })) };
}
