import type { Connection } from '../../database/connection';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { DirectOrder } from '../../database/entities/orders/direct-order';
import { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import { LocalTable } from '../../database/local-table';
import { saveWorkedOut } from '../../database/save-records';
import { ASKED } from '../approvals/approvables';
import { discountOf, orderTotal } from './order-amounts';
import { promoProgress, readPromo, SHARING_PROMO } from './promo-progress';

/** What a user changes of an open order. */
export interface OrderChanges {
  /** New lines, and of stored ones their uuid with the columns that change. */
  lines?: Partial<DirectOrderProduct>[];
  /** Uuids of lines that go. */
  removed?: readonly string[];
  /** Columns of the order itself. With another promotion the benefits of the one before go. */
  order?: Partial<DirectOrder>;
  /** Also removes benefits that were too many before this change, not only those that it makes too many. */
  endsSurplus?: boolean;
}

/** Uuids of orders. */
export interface SavedOrders {
  /** The one that was to be changed first, then those that lost benefits with it; none when it was no longer open. */
  written: string[];
  /** Those among them that waited for their approval: what their user submitted is no longer what they hold. */
  takenBack: string[];
  /** Chosen benefits went, which the promotion does not allow any more. */
  hasLostBenefits: boolean;
}

/**
 * Saves every change of an open order and its lines, all of it or nothing. With them its price is written, and the
 * benefits go that the promotion no longer allows, in all open orders that share it.
 */
export async function saveOrder(connection: Connection, uuid: string, changes: OrderChanges): Promise<SavedOrders> {
  const orderTable = new LocalTable(connection, DirectOrder, 't');
  const lineTable = new LocalTable(connection, DirectOrderProduct, 't');
  let written: string[] = [];
  let takenBack: string[] = [];
  let hasLostBenefits = false;

  await saveWorkedOut(connection, async () => {
    const orders = await orderTable.find({ sql: `t.deleted_at IS NULL AND ${SHARING_PROMO}`, values: [uuid] });
    const open = orders
      .filter((each) => each.approval_status_id === ApprovalStatus.OPEN && each.request_approval !== ASKED)
      .map((each) => each.uuid);
    if (!open.includes(uuid)) return { tables: [], statements: [] };
    const before = await lineTable.find({
      sql: 'deleted_at IS NULL AND direct_order_uuid IN (SELECT value FROM json_each(?))',
      values: [JSON.stringify(orders.map((each) => each.uuid))],
    });
    const { records, after } = changeLines(before, uuid, changes);
    const order = orders.find((each) => each.uuid === uuid)!;
    const surplus = (await surplusOf(connection, order, changes, before, after)).filter((line) =>
      open.includes(line.direct_order_uuid!),
    );
    const gone = new Set([...(changes.removed ?? []), ...surplus.map((line) => line.uuid)]);
    const left = after.filter((line) => !gone.has(line.uuid));
    const priceOf = (each: string) => orderTotal(left.filter((line) => line.direct_order_uuid === each));
    const isChanged = isEdit(order, changes.order) || records.some((line) => isEdit(before.find(sameAs(line)), line));
    const isOther = !changes.order?.request_approval && (isChanged || !!changes.removed?.length);
    const losing = new Set(surplus.map((line) => line.direct_order_uuid!));
    written = [...new Set([uuid, ...losing])];
    hasLostBenefits = losing.size > 0;
    takenBack = orders
      .filter((each) => each.request_approval && (losing.has(each.uuid) || (each === order && isOther)))
      .map((each) => each.uuid);
    return {
      statements: gone.size ? lineTable.deletion([...gone]) : [],
      tables: [
        { type: DirectOrderProduct, records: records.filter((line) => !gone.has(line.uuid!)) },
        {
          type: DirectOrder,
          records: written.map((each) => ({
            ...(takenBack.includes(each) && { request_approval: 0 }),
            ...(each === uuid && changes.order),
            uuid: each,
            price: priceOf(each),
          })),
        },
      ],
    };
  });
  return { written, takenBack, hasLostBenefits };
}

const sameAs =
  ({ uuid }: Partial<DirectOrderProduct>) =>
  (line: DirectOrderProduct) =>
    line.uuid === uuid;

/** Whether these values would change the record; one that is not stored yet is a change. */
const isEdit = (stored: object | undefined, values: object = {}): boolean =>
  Object.entries(values).some(([name, value]) => !stored || (Reflect.get(stored, name) ?? null) !== (value ?? null));

/** The lines as they will be, and what is to be written of them. One that was removed meanwhile stays so. */
function changeLines(before: DirectOrderProduct[], order: string, { lines = [], removed = [] }: OrderChanges) {
  const after = new Map(before.map((line) => [line.uuid, line]));
  const records = lines
    .filter((line) => after.has(line.uuid!) || line.product_id)
    .map((line) => {
      const uuid = line.uuid ?? crypto.randomUUID();
      const whole = { ...after.get(uuid), direct_order_uuid: order, ...line, uuid } as DirectOrderProduct;
      whole.total_discount_percentage = discountOf(whole);
      after.set(uuid, whole);
      const { direct_order_uuid, total_discount_percentage } = whole;
      return { ...line, uuid, direct_order_uuid, total_discount_percentage };
    });
  return { records, after: [...after.values()].filter((line) => !removed.includes(line.uuid)) };
}

/** The benefits that have to go, whichever order they are on. */
export async function surplusOf(
  connection: Connection,
  { uuid, campaign_id }: DirectOrder,
  { order, endsSurplus }: OrderChanges,
  before: DirectOrderProduct[],
  after: DirectOrderProduct[],
): Promise<DirectOrderProduct[]> {
  const benefits = after.filter((line) => line.is_benefit);
  if (!benefits.length) return [];
  if (order?.campaign_id !== undefined && order.campaign_id !== campaign_id) {
    return benefits.filter((line) => line.direct_order_uuid === uuid);
  }
  const promo = await readPromo(connection, campaign_id);
  if (promo?.campaign.deleted_at) return benefits;
  // Nothing is taken away because this device does not have all of the catalogue, nor what a promotion abroad asks for.
  const isKnown = (line: DirectOrderProduct) =>
    line.is_benefit || !promo!.criteria.has(line.product_id) || promo!.criteria.get(line.product_id);
  if (!promo?.campaign.products_ids_stringfied || !after.every(isKnown)) return [];
  const { allowedBenefits, orderedBenefits } = promoProgress(promo, after);
  const isLower = allowedBenefits < promoProgress(promo, before).allowedBenefits;
  return (isLower || endsSurplus) && orderedBenefits > allowedBenefits ? benefits : [];
}
