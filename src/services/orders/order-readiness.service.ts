import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { DirectOrder } from '../../database/entities/orders/direct-order';
import type { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import { ProductStatus, type Product } from '../../database/entities/products/product';
import type { ProductColor } from '../../database/entities/products/product-color';
import { joinById, NOT_DELETED, type JoinRelation } from '../../database/where-query';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { CurrentUser } from '../../session/current-user';
import { Permission } from '../../session/permission';
import { ProductProductColorService } from '../products/product-product-color.service';
import { DirectOrderProductService } from './direct-order-product.service';
import { DirectOrderService } from './direct-order.service';
import { faultsOf, type CheckedLine } from './order-lines';
import { surplusOf } from './save-order';
import { StackProgressBarService } from './stack-progress-bar.service';

/** A line with its product, of which nothing is there when it is not on this device, and its colour. */
export type ProductLine = DirectOrderProduct & {
  [Name in keyof Product & string as `product_${Name}`]?: Product[Name] | null;
} & {
  [Name in 'name' | 'valid_to' | 'deleted_at' as `color_${Name}`]?: ProductColor[Name] | null;
} & Pick<CheckedLine, 'colors' | 'isEnded' | 'hasEndedColor'>;

const PRODUCT: JoinRelation[] = [
  ...joinById('products', ['product']),
  { table: 'product_colors', alias: 'color', property: 'id', joinProperty: 'product_color_id' },
];

/**
 * Where an order goes, as `ship_to_address`. A draft loses an address that was deleted, but not one that is only hidden here
 * together with its customer.
 */
export const SHIP_TO: JoinRelation = {
  table: 'addresses',
  alias: 'ship_to',
  property: 'id',
  joinProperty: 'delivery_address_id',
  onExtraQuery:
    `(ship_to.deleted_at IS NULL OR direct_order.approval_status_id <> ${ApprovalStatus.OPEN} ` +
    'OR ship_to.account_id IN (SELECT id FROM accounts WHERE deleted_at IS NOT NULL))',
};
type Delivered = { ship_to_address?: string | null };

/** Whether the last day of a product or a colour has passed. */
const isOver = (validTo: string | null | undefined) =>
  !!validTo && validTo.slice(0, 10) < DateTimeHelper.utcSqlDateString();

/** Something that keeps an order from being submitted: a translation key with its parameters. */
export interface Lack {
  key: string;
  parameters?: object;
}

/** Knows what an order needs before it can be submitted, be it by a tap or by the job that follows it. */
@Injectable({ providedIn: 'root' })
export class OrderReadiness {
  private readonly colors = inject(ProductProductColorService);
  private readonly currentUser = inject(CurrentUser);
  private readonly database = inject(DatabaseService);
  private readonly lineService = inject(DirectOrderProductService);
  private readonly orders = inject(DirectOrderService);
  private readonly promotions = inject(StackProgressBarService);
  private readonly users = inject(AuthenticatedUserService);

  /** The lines of an order, the newest first. */
  async readLines(orderUuid: string): Promise<ProductLine[]> {
    const rules = [NOT_DELETED, { property: 'direct_order_uuid', operator: '=', value: orderUuid }];
    const orderBy = { sort: 'created_at', order: 'DESC' } as const;
    const lines = (await this.lineService.findLocalWhereP(
      { condition: 'AND', rules, orderBy },
      PRODUCT,
    )) as ProductLine[];
    const colors = await this.colors.findColorIds(lines.map(({ product_id }) => product_id));
    for (const line of lines) {
      const offered = colors.get(line.product_id) ?? [];
      const { product_color_id: color, color_deleted_at, color_valid_to } = line;
      line.colors = offered.length;
      line.isEnded = line.product_status_id === ProductStatus.INACTIVE || isOver(line.product_valid_to);
      // A product may have come without colours since.
      const isKnown = offered.length > 0 || !!color_deleted_at || isOver(color_valid_to);
      line.hasEndedColor = !!color && !offered.includes(color) && isKnown;
    }
    return lines;
  }

  /** What its user still has to do on the order. */
  lacks(order: Delivered, lines: readonly ProductLine[], user = this.currentUser.user()): Lack[] {
    const { quantity, color, duplicate, ended, endedColor } = faultsOf(lines);
    const needsShipTo = user?.hasPermissions([Permission.ORDER_DETAIL_HEADER_SHIP_TO_PELLIX_SFA_APP]);
    const isNative = user?.hasPermissions([Permission.SHOW_POLISH_PRODUCT_NAME_PELLIX_SFA_APP]);
    const about = (name: string, wrong: ReadonlySet<string>) =>
      lines
        .filter(({ uuid }) => wrong.has(uuid))
        .map((line) => {
          const product = (isNative && line.product_native_name) || line.product_name || line.product_id;
          const { product_pack_size: pack, color_name } = line;
          // Neither a pack size nor a color that this device has never read can be named.
          const unknown =
            (name === 'packs' && !pack && 'packSize') || (name === 'endedColor' && !color_name && 'color');
          const key = `orderDetail.missing.${unknown || name}`;
          return { key, parameters: { product, pack, color: color_name } };
        });
    const lacks = [
      ...(lines.length ? [] : [{ key: 'orderDetail.missing.products' }]),
      ...(needsShipTo && !order.ship_to_address ? [{ key: 'orderDetail.missing.shipTo' }] : []),
      ...about('ended', ended),
      ...about('color', color),
      ...about('endedColor', endedColor),
      ...about('duplicate', duplicate),
      ...about('packs', quantity),
    ];
    // Two lines of the same product lack the same.
    return [...new Map(lacks.map((lack) => [JSON.stringify(lack), lack])).values()];
  }

  /** The same of the order as it is stored, with what only the other orders of its contract tell. */
  async lacksStored(uuid: string): Promise<Lack[]> {
    const order = (await this.orders.findOneLocalP({ uuid }, [SHIP_TO])) as DirectOrder & Delivered;
    const lacks = this.lacks(order, await this.readLines(uuid), await this.users.getAuthenticatedUserP());
    const sharing = await this.promotions.linesSharing(uuid);
    const surplus = await surplusOf(this.database, order, { endsSurplus: true }, sharing, sharing);
    // Those of other orders are not in the way: one may be approved long ago.
    if (surplus.some((line) => line.direct_order_uuid === uuid))
      lacks.push({ key: 'orderDetail.missing.lessBenefits' });
    if (await this.promotions.isHeldBack(uuid))
      lacks.push({ key: 'orderDetail.message.dialog.submitOrder.benefitOrder' });
    return lacks;
  }
}
