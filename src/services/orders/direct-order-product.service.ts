import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues, write } from '../../database/connection';
import type { DirectOrder } from '../../database/entities/orders/direct-order';
import { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import type { Product } from '../../database/entities/products/product';
import { liveIds } from '../../database/sql';
import { quoted } from '../../database/table-info';
import type { HttpFailure } from '../../platform/native-http';
import { Permission } from '../../session/permission';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { Read } from '../../sync/model-reading';
import type { ParentRows } from '../../sync/known-parents';
import { saysTaken, type RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import { UNKNOWN, unsent } from '../../sync/row-markers';
import type { PushResult, RemoteRows } from '../../sync/row-push';
import { answeredSince, answersSoFar } from '../../sync/sent-meanwhile';
import { storeRows } from '../../sync/store-rows';
import { AccountAccountGroupService } from '../accounts/account-account-group.service';
import { PricingRuleCalculationService } from '../products/pricing-rule-calculation.service';
import { ProductProductColorService } from '../products/product-product-color.service';
import { OrderHandlingList } from './order-handling-list.service';
import { colorPrompt, priceOfNewLine, type ColorPrompt } from './order-lines';

/** A product as the pickers give it back, with what the user chose. */
export type PickedProduct = Pick<Product, 'id' | 'listprice' | 'product_group_id'> & {
  quantity: number;
  product_color_id?: number | null;
};

/** Who sees discounts, or has them checked, also gets those of the pricing rules. */
const BY_PRICING_RULES = [
  Permission.ORDER_DETAIL_PRODUCT_SHOW_DISCOUNT_PELLIX_SFA_APP,
  Permission.VERIFY_ORDER_PRICING_RULES_PELLIX_SFA_APP,
];

/** The lines of the direct orders. */
@Injectable({ providedIn: 'root' })
export class DirectOrderProductService extends BaseRemoteModelService<DirectOrderProduct> {
  private readonly accountAccountGroupService = inject(AccountAccountGroupService);
  private readonly handlingList = inject(OrderHandlingList);
  private readonly pricingRules = inject(PricingRuleCalculationService);
  private readonly productProductColorService = inject(ProductProductColorService);

  readonly modelType = DirectOrderProduct;
  readonly tableAlias = 'direct_order_product';
  readonly modelApiPath = 'direct-order-products';
  readonly modelStorageKey = 'direct-order-products';
  override readonly limit = 500;
  override readonly idFields = ['id', 'direct_order_id'];

  protected override parents(): ParentRows {
    return {
      field: 'direct_order_id',
      ids: liveIds('direct_orders'),
    };
  }

  /**
   * Whoever takes a line off an order changes the order as well, by its price or its submission. So where an order has
   * changed since the last read, the lines here that were not read may be gone there, and would be shown as submitted.
   */
  protected override async merge(read: Read, met?: Set<string>): Promise<void> {
    await super.merge(read, met);
    if (met) return;
    const sql =
      'SELECT line.id FROM direct_order_products AS line JOIN direct_orders AS o ON o.uuid = line.direct_order_uuid ' +
      `WHERE line.id IS NOT NULL AND o.updated_at >= ? AND line.uuid NOT IN (SELECT uuid FROM ${read.rows.table})`;
    const since = await this.dates.start(this.modelStorageKey);
    await this.removeGone(await columnValues<number>(this.databaseService, { sql, values: [since] }));
  }

  /** A line may have been stored before its order got an id: then it gets that here. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const update = async (row: RemoteRow) => {
      const sql = 'SELECT id FROM direct_orders WHERE uuid = ?';
      const [order] = await this.databaseService.rows({ sql, values: [row['direct_order_uuid'] as string] });
      return rows.update({ ...row, direct_order_id: row['direct_order_id'] ?? order?.[0] ?? null });
    };
    return { ...rows, update };
  }

  protected override toRemote({ owner_id, ...row }: RemoteRow): RemoteRow {
    return owner_id ? { ...row, owner_id } : row;
  }

  /** Lines wait for a new order, which the back end must have first. */
  override async unsentUuids(orderUuid: string | null = null): Promise<string[]> {
    return columnValues<string>(this.databaseService, {
      sql:
        `SELECT t.uuid FROM direct_order_products AS t JOIN direct_orders AS o ON o.uuid = t.direct_order_uuid ` +
        `WHERE ${unsent('t')} AND (o.id IS NOT NULL OR NOT ${unsent('o')}) AND o.uuid = ifnull(?, o.uuid)`,
      values: [orderUuid],
    });
  }

  override async push(uuid: string): Promise<PushResult> {
    try {
      return await super.push(uuid);
    } catch (error) {
      const failure = error as HttpFailure;
      const waiting = (await this.isTaken(uuid, failure)) ? await this.waiting([uuid]) : [];
      if (waiting.length) {
        const [again] = await this.renew(waiting);
        return super.push(again);
      }
      if (!saysTaken(failure, uuid)) throw error;
      await this.removeHere([uuid]);
      return 'removed';
    }
  }

  /**
   * One line for each product, at the price that the account gets, to be saved with its order. A product that is on the
   * order already gets a second one, which the screen points out.
   */
  async newLines(
    order: Pick<DirectOrder, 'id' | 'uuid' | 'owner_id' | 'account_id'>,
    products: PickedProduct[],
    { isBenefit = false } = {},
  ): Promise<Partial<DirectOrderProduct>[]> {
    const accountGroupId = await this.getAccountGroupId({ accountId: order.account_id });
    const user = await this.users.getAuthenticatedUserP();
    const hasRules = user?.hasPermissions(BY_PRICING_RULES, 'OR');
    return Promise.all(
      products.map(async ({ id, listprice, product_group_id, quantity, product_color_id }) => {
        const rule = hasRules
          ? await this.pricingRules.getPricingRule(order.account_id, accountGroupId, id!, product_group_id)
          : null;
        return {
          owner_id: order.owner_id,
          direct_order_id: order.id,
          direct_order_uuid: order.uuid,
          product_id: id!,
          quantity,
          product_color_id: product_color_id ?? (await this.findProductColors({ productId: id! })).productColorId,
          is_benefit: isBenefit ? 1 : 0,
          ...priceOfNewLine(listprice, rule, isBenefit),
        };
      }),
    );
  }

  async findProductColors({ productId }: { productId: number }): Promise<ColorPrompt> {
    return colorPrompt(await this.productProductColorService.findProductColorIdsByProduct({ productId }));
  }

  /** The group that the account came into last: its pricing rules hold. */
  async getAccountGroupId({ accountId }: { accountId: number }): Promise<number | null> {
    const [link] = await this.accountAccountGroupService.findLocalWhereP({
      condition: 'AND',
      rules: [{ property: 'account_id', operator: '=', value: accountId }],
      orderBy: { sort: 'created_at', order: 'DESC' },
      limit: 1,
    });
    return link?.account_group_id ?? null;
  }

  /** Reads the lines of one order as the back end has them now. What was changed here since then stays. */
  async readLinesAgain(orderUuid: string): Promise<void> {
    const began = answersSoFar(this.databaseService);
    const there = await this.storeAnswer(this.linesThere(orderUuid), { table: this.getTableName() });
    // A new line that has arrived meanwhile may be missing from the answer.
    const known = [...there.map(({ uuid }) => uuid), ...answeredSince(this.databaseService, began)];
    const gone = await columnValues<string>(this.databaseService, {
      sql:
        `SELECT uuid FROM direct_order_products AS t WHERE direct_order_uuid = ? AND NOT ${unsent('t')} ` +
        'AND uuid NOT IN (SELECT value FROM json_each(?))',
      values: [orderUuid, JSON.stringify(known)],
    });
    if (gone.length) await this.removeHere(gone);
    this.viewUpdateService.wrote({ direct_order_products: [] });
  }

  /** Puts the lines of an order as they are there in the place of those here, whatever was changed here. */
  async takeOverParts({ uuid }: RemoteRow): Promise<void> {
    const there = await this.linesThere(uuid as string);
    const sql =
      'DELETE FROM direct_order_products WHERE direct_order_uuid = ? AND uuid NOT IN (SELECT value FROM json_each(?))';
    const values = [uuid as string, JSON.stringify(there.map((line) => line['uuid']))];
    const table = this.getTableName();
    await storeRows(this.databaseService, { table }, there, {
      before: [{ sql, values }],
      replaced: there.map((line) => line['uuid'] as string),
    });
    this.viewUpdateService.wrote({ direct_order_products: [] });
  }

  private linesThere(orderUuid: string): Promise<RemoteRow[]> {
    return this.findRemoteP({ query: and(rule('direct_order_uuid', 'equal', orderUuid)), limit: 1000 });
  }

  protected override nameHere(): string {
    return '(SELECT name FROM products WHERE id = t.product_id)';
  }

  protected override async tellLoss(uuid: string): Promise<void> {
    if (!(await this.waiting([uuid])).length) await super.tellLoss(uuid);
  }

  /** A new line that the back end refuses comes back as another one while its order waits: its user asked for all he sees. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    const waiting = await this.waiting(uuids);
    await this.renew(waiting);
    await super.removeHere(uuids.filter((uuid) => !waiting.includes(uuid)));
  }

  /** Which of these lines are new and belong to an order that is to be submitted or handled. */
  private async waiting(uuids: string[]): Promise<string[]> {
    return columnValues<string>(this.databaseService, {
      sql:
        'SELECT line.uuid FROM direct_order_products AS line JOIN direct_orders AS o ON o.uuid = line.direct_order_uuid ' +
        'WHERE line.uuid IN (SELECT value FROM json_each(?)) AND line.id IS NULL AND line.deleted_at IS NULL AND o.deleted_at IS NULL ' +
        'AND (o.request_approval > 0 OR o.uuid IN (SELECT value FROM json_each(?)))',
      values: [JSON.stringify(uuids), JSON.stringify(await this.handlingList.read())],
    });
  }

  /** Whether the refused line was there before: an earlier try arrived without an answer, then somebody deleted it. */
  private async isTaken(uuid: string, failure: HttpFailure): Promise<boolean> {
    if (saysTaken(failure, uuid)) return true;
    const line = failure.status === 422 ? await this.findOneLocalP({ uuid, id: null, synced_at: UNKNOWN }) : null;
    return line !== null && !(await this.api.exists(this.getEndpointUrl(), uuid));
  }

  /** Puts new lines in the place of these, since the back end never takes a deleted uuid back. Gives the new uuids. */
  private async renew(uuids: string[]): Promise<string[]> {
    const fresh: Record<string, string> = {
      uuid: '?1',
      id: 'NULL',
      synced_at: 'NULL',
      created_at: '?2',
      updated_at: '?2',
    };
    const names = this.getRepository().info.columns.map(({ name }) => name);
    const copy =
      `INSERT INTO direct_order_products(${names.map(quoted)}) SELECT ${names.map((name) => fresh[name] ?? quoted(name))} ` +
      'FROM direct_order_products WHERE uuid = ?3 AND deleted_at IS NULL';
    const now = DateTimeHelper.utcSqlDateTimeString();
    const renewed = uuids.map((uuid) => ({ uuid, again: crypto.randomUUID() }));
    const statements = renewed.flatMap(({ uuid, again }) => [
      { sql: copy, values: [again, now, uuid] },
      { sql: 'DELETE FROM direct_order_products WHERE uuid = ?', values: [uuid] },
    ]);
    if (!statements.length) return [];
    await write(this.databaseService, statements);
    this.notifyUpdatedData(renewed);
    return renewed.map(({ again }) => again);
  }
}
