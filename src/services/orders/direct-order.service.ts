import { inject, Injectable } from '@angular/core';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { UtilityService } from '../../core/utility.service';
import { type Statement, write } from '../../database/connection';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { DirectOrder, DirectOrderStatus } from '../../database/entities/orders/direct-order';
import { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import { SalesPromoContractOrder } from '../../database/entities/orders/sales-promo-contract';
import type { User } from '../../database/entities/users/user';
import { saveTogether } from '../../database/save-records';
import { joinById, type JoinRelation, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { settleCall } from '../../sync/owed-calls';
import { isConnectionLost, isRefusal, type RemoteRow } from '../../sync/remote-api.service';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { LOCAL_ACCOUNTS } from '../accounts/local-accounts';
import { PricelistService } from '../products/pricelist.service';
import { closingStatuses, DIRECT_ORDER, waitsForLateChanges } from '../approvals/approvables';
import { partsUnsent, removalOfOrphans, removalOfWhole, wholeUnsent } from '../record-parts';
import { OwnerDelegationService } from '../users/owner-delegation.service';
import { DistributorService } from './distributor.service';
import { OrderHandlingList } from './order-handling-list.service';

export const NO_PRICELIST = 'directOrders.messages.pricelistErrorMessage';

export interface OrderStart {
  accountId: number;
  campaignId?: number;
  contractUuid?: string;
}

/** The names of all that an order refers to. */
export const ORDER_RELATIONS: JoinRelation[] = [
  ...joinById('accounts', ['account', 'wholesaler']),
  ...joinById('campaigns', ['campaign']),
  ...joinById('pricelists', ['pricelist']),
];

@Injectable({ providedIn: 'root' })
export class DirectOrderService extends BaseRemoteModelService<DirectOrder> {
  private readonly appState = inject(AppStateService);
  private readonly distributors = inject(DistributorService);
  private readonly handlingList = inject(OrderHandlingList);
  private readonly ownerDelegationService = inject(OwnerDelegationService);
  private readonly pricelistService = inject(PricelistService);
  private readonly utility = inject(UtilityService);

  readonly modelType = DirectOrder;
  readonly tableAlias = 'direct_order';
  readonly modelApiPath = 'direct-orders';
  readonly modelStorageKey = 'direct-orders';
  override readonly limit: number = 500;

  /** In "Pellix SFA" also what the user sold to customers who went to a colleague since: it counts in his figures. */
  protected override parents({ id }: User): ParentRows | ParentRows[] {
    const own: ParentRows = { field: 'owner_id', ids: 'SELECT ? AS id', values: [id] };
    return this.appState.state.appInfo?.name === AppName.SFA ? [LOCAL_ACCOUNTS, own] : LOCAL_ACCOUNTS;
  }

  protected override source(user: User): RowSource {
    const closing = closingStatuses(DIRECT_ORDER, user, this.appState.state.appInfo?.name);
    const waits = waitsForLateChanges(DIRECT_ORDER, closing, (row) => partsUnsent('direct_orders', row));
    return { table: this.getTableName(), hasChanges: (row) => wholeUnsent('direct_orders', row), waits };
  }

  protected override hasChanges(): string {
    return wholeUnsent('direct_orders', 't');
  }

  /** A new draft of the account, under a contract where one is named. Fails without a price list that holds today. */
  async createOrder({ accountId, campaignId = 0, contractUuid }: OrderStart): Promise<DirectOrder> {
    const user = await this.users.getAuthenticatedUserP();
    const pricelist = await this.pricelistService.findSfaPricelist();
    if (!user || !pricelist) throw new Error(NO_PRICELIST);
    const delegatedBy = await this.ownerDelegationService.checkIfAccountIsDelegated(accountId);
    const uuid = crypto.randomUUID();
    const order = {
      uuid,
      account_id: accountId,
      campaign_id: campaignId,
      pricelist_id: pricelist.id,
      distributor_id: await this.distributors.lastChosen(),
      status_id: DirectOrderStatus.OPEN,
      owner_id: delegatedBy ?? user.id,
      created_by_id: user.id,
      order_date: DateTimeHelper.utcSqlDateTimeString(),
    };
    const links = contractUuid ? [{ contract_uuid: contractUuid, order_uuid: uuid }] : [];
    const [[created]] = await saveTogether(this.databaseService, [
      { type: DirectOrder, records: [order] },
      { type: SalesPromoContractOrder, records: links },
    ]);
    this.viewUpdateService.wrote({ direct_orders: [uuid], sales_promo_contract_orders: [] });
    return created as DirectOrder;
  }

  /** Saves the changed columns of an order and quantities of its lines, by their uuids, all or nothing. */
  async saveWithLines(order: object, quantities: ReadonlyMap<string, number>): Promise<void> {
    const lines = await this.databaseService.getRepository(DirectOrderProduct).findByKeys([...quantities.keys()]);
    for (const line of lines) line.quantity = quantities.get(line.uuid)!;
    await saveTogether(this.databaseService, [
      { type: DirectOrder, records: [order] },
      // One that was removed meanwhile stays so.
      { type: DirectOrderProduct, records: lines.filter(({ deleted_at }) => !deleted_at) },
    ]);
    this.viewUpdateService.wrote({ direct_order_products: [] });
  }

  /** Tells the user why there is no new order. */
  handleErrorPricelist(error: unknown): Promise<unknown> {
    return this.utility.handleError(error, 'app-error', NO_PRICELIST);
  }

  /** The order of the account that was submitted last and not cancelled, as a list of one or none. */
  getAccountLastOrder({ id }: { id: number | null }): Promise<DirectOrder[]> {
    return this.findLocalWhereP({
      condition: 'AND',
      rules: [
        { property: 'account_id', operator: '=', value: id ?? undefined },
        NOT_DELETED,
        {
          condition: 'OR',
          rules: ['', null].map((value) => ({ property: 'sent_cancellation_at', operator: '=', value })),
        },
        { property: 'submitted_at', operator: '>', value: '' },
      ],
      orderBy: { sort: 'submitted_at', order: 'DESC' },
      limit: 1,
    });
  }

  /** When each of the accounts last submitted an order that was not cancelled, as UTC text by account id. */
  async lastSubmissions(accountIds: (number | null)[]): Promise<Map<number, string>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT account_id, max(submitted_at) FROM direct_orders WHERE account_id IN (SELECT value FROM json_each(?)) ' +
        "AND deleted_at IS NULL AND ifnull(sent_cancellation_at, '') = '' AND submitted_at > '' GROUP BY account_id",
      values: [JSON.stringify(accountIds)],
    });
    return new Map(rows as [number, string][]);
  }

  /**
   * Asks for the cancellation that the user wants. Only an approved order can be cancelled; resolves to whether it is. Of
   * any other the request ends: somebody has decided about it since.
   */
  async cancelOrder(order: DirectOrder): Promise<boolean> {
    const { uuid, id, approval_status_id, cancellation_reason } = order;
    const isApproved = approval_status_id === ApprovalStatus.APPROVED;
    if (!isApproved || !id) {
      const details = { uuid, id, model: 'DirectOrder', section: 'cancel-order', data: JSON.stringify(order) };
      void this.logger.debug("Order is not approved yet or doesn't exist remote.", details);
      if (!id) return false;
    }
    const url = this.getEndpointUrl();
    const asked = isApproved ? this.api.ask(url, uuid, 'request-cancellation', { cancellation_reason }) : this.api.find(url, uuid); // prettier-ignore
    const answer = await asked.catch((error: unknown) => this.stateAfterRefusal(order, error));
    if (!answer) {
      await this.tellLoss(uuid);
      await this.removeHere([uuid]);
      return false;
    }
    await settleCall(this.databaseService, this.getRepository().info, order, 'request_cancellation', answer);
    this.notifyUpdatedData([order]);
    return isApproved;
  }

  /**
   * The order as it is there, if it still is. Unless it is being cancelled, its user is told that it stands: he can ask
   * once more.
   */
  private async stateAfterRefusal({ uuid, id }: DirectOrder, error: unknown): Promise<RemoteRow | null> {
    if (!isRefusal(error)) throw error;
    const there = await this.api.findIfThere(this.getEndpointUrl(), uuid);
    if (!there) return null;
    // The request may have arrived before, and only the answer was lost.
    if (there['approval_status_id'] === ApprovalStatus.APPROVED && !there['sent_cancellation_at']) {
      this.utility.presentI18nToast({
        key: 'orderDetail.message.info.cancellationRefused',
        parameters: { orderNumber: id },
        color: 'danger',
        stays: true,
        ends: ['orderDetail.message.info.orderCancelRequested'],
      });
    }
    return there;
  }

  /** The back end's order with its account, once somebody has decided about it; then it is stored here as well. */
  async checkForOrderApprovalStatusRemotely(uuid: string): Promise<RemoteRow | null> {
    const order = await this.findOneRemoteP({ uuid, params: { include: ['account'] } });
    const { APPROVED, REJECTED } = ApprovalStatus;
    if (![APPROVED, REJECTED].includes(order['approval_status_id'] as ApprovalStatus)) return null;
    await storeRows(this.databaseService, { table: this.getTableName() }, [order]);
    this.notifyUpdatedData([{ uuid }]);
    return order;
  }

  addDirectOrderToHandling({ uuid }: { uuid: string }): Promise<void> {
    return this.handlingList.add(uuid);
  }

  takeOffHandling({ uuid }: { uuid: string }): Promise<void> {
    return this.handlingList.remove(uuid);
  }

  /** Whether the back end lacks changes of the order or its lines. Nothing when there is no such order any more. */
  async isUnsent(uuid: string): Promise<boolean | undefined> {
    const sql = `SELECT ${wholeUnsent('direct_orders', 't')} FROM direct_orders AS t WHERE uuid = ? AND deleted_at IS NULL`;
    const [order] = await this.databaseService.rows({ sql, values: [uuid] });
    return order && order[0] === 1;
  }

  /** An order waits until all of it is sent. One that is refused leaves the list as well, and the user is told. */
  async sendOrdersToHandling(): Promise<void> {
    for (const uuid of await this.handlingList.read()) {
      const isUnsent = await this.isUnsent(uuid);
      if (isUnsent) continue;
      if (isUnsent === undefined || (await this.sendToHandling(uuid))) await this.handlingList.remove(uuid);
    }
  }

  /** Resolves to whether order handling has answered, with yes or no. */
  private async sendToHandling(uuid: string): Promise<boolean> {
    void this.logger.info(`Sending direct order (${uuid}) to order handling service..`);
    try {
      await this.api.tell(this.api.url(this.modelApiPath, 'send-to-order-handling'), { uuid });
      void this.logger.info(`Direct order (${uuid}) successfully sent`);
      this.utility.endNotices([uuid]);
      return true;
    } catch (error) {
      if (isConnectionLost(error)) throw error;
      const logId = await this.logger.error('An order was not taken by order handling', { uuid, error });
      if (!isRefusal(error)) return false;
      const order = await this.findOneLocalP({ uuid });
      const options = { logId, params: { id: order?.id }, place: uuid };
      void this.utility.presentErrorToast({ key: 'directOrders.messages.orderHandlingRefused', options });
      return true;
    }
  }

  /** An order that never left goes with its lines. Those of one that is only marked stay until its deletion was sent. */
  override async deleteP(models: DirectOrder | DirectOrder[] | null | undefined): Promise<void> {
    const uuids = [models ?? []].flat().map(({ uuid }) => uuid);
    if (!uuids.length) return;
    await this.remove(uuids, [...this.getRepository().deletion(uuids), ...removalOfOrphans('direct_orders', uuids)]);
  }

  override deleteLocalP(models: DirectOrder | DirectOrder[]): Promise<void> {
    return this.removeHere([models].flat().map(({ uuid }) => uuid));
  }

  protected override removeHere(uuids: string[]): Promise<void> {
    return this.remove(uuids, removalOfWhole('direct_orders', uuids));
  }

  private async remove(uuids: string[], removal: Statement[]): Promise<void> {
    await write(this.databaseService, removal);
    this.viewUpdateService.wrote({ direct_orders: uuids, direct_order_products: [] });
  }
}
