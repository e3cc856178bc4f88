import { computed, DestroyRef, DOCUMENT, effect, inject, linkedSignal, untracked } from '@angular/core';
import { UtilityService } from '../../../../core/utility.service';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { joinById, type JoinRelation } from '../../../../database/where-query';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { NextPage } from '../../../../platform/next-page';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { orderTotal, totalBeforeDiscounts } from '../../../../services/orders/order-amounts';
import { areSameFaults, faultsOf } from '../../../../services/orders/order-lines';
import { OrderReadiness, SHIP_TO, type ProductLine } from '../../../../services/orders/order-readiness.service';
import type { OrderChanges } from '../../../../services/orders/save-order';
import { keptRows } from '../../../../shared/lists/kept-rows';
import { liveRead } from '../../../../shared/lists/live-read';
import { UnsavedInputService } from '../../../../shared/pages/unsaved-input.service';
import { OrderChangesService } from '../order-changes.service';
import { canChange } from './can-change';

/** An order with what its header says of the account. */
export type ShownOrder = DirectOrder & {
  account_sap_id?: string | null;
  account_external_id?: string | null;
  account_credit_limit?: number | null;
  account_amount_credit_status?: number | null;
  account_contact_full_name?: string | null;
  account_owner_fullname?: string | null;
  /** A translation key. */
  currency_i18n_key?: string | null;
  ship_to_address?: string | null;
};

const HEADER: JoinRelation[] = [
  ...joinById('accounts', ['account']),
  {
    table: 'contacts',
    alias: 'account_contact',
    property: 'account_id',
    joinProperty: 'account_id',
    onExtraQuery: 'account_contact.deleted_at IS NULL AND account_contact.account_main_contact = 1',
  },
  { table: 'users', alias: 'account_owner', property: 'id', joinProperty: 'account.owner_id' },
  { table: 'std_list_items', alias: 'currency', property: 'id', joinProperty: 'account.currency_id' },
  SHIP_TO,
];

/** The order that a screen shows, with its lines. Each change is stored at once. Call it where a field is declared. */
export class OpenOrder {
  private readonly changes = inject(OrderChangesService);
  private readonly document = inject(DOCUMENT);
  private readonly nextPage = inject(NextPage);
  private readonly orders = inject(DirectOrderService);
  private readonly readiness = inject(OrderReadiness);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private lastWrite: Promise<unknown> = Promise.resolve();
  /** Changes that are being stored. */
  private readonly unstored = new Set<OrderChanges>();
  /** Those that the next page stores, since this one has lost its files. */
  private readonly left = new Set<OrderChanges>();

  private readonly stored = liveRead({
    read: () => this.orders.findOneLocalP({ uuid: this.uuid(), deleted_at: null }, HEADER) as Promise<ShownOrder>,
    tables: ['accounts', 'addresses', 'contacts'],
    uuids: () => [this.uuid()],
  });
  private readonly storedLines = liveRead({
    read: () => this.readiness.readLines(this.uuid()),
    tables: ['direct_order_products', 'products', 'product_colors', 'product_product_colors'],
  });

  readonly state = this.stored.state;
  readonly order = this.stored.value;
  readonly lines = linkedSignal<ProductLine[] | undefined, ProductLine[]>({
    source: this.storedLines.value,
    computation: (lines, before) => keptRows(lines ?? [], before?.value),
  }).asReadonly();
  readonly linesState = this.storedLines.state;
  readonly faults = computed(() => faultsOf(this.lines()), { equal: areSameFaults });
  /** What it still needs before it can be submitted. */
  readonly lacks = computed(() => {
    const order = this.order();
    return order && this.storedLines.value() ? this.readiness.lacks(order, this.lines()) : [];
  });

  readonly isOpen = computed(() => this.order()?.approval_status_id === ApprovalStatus.OPEN);
  readonly canChange = canChange(this.order);
  /** Approved or rejected: it keeps its figures, whatever becomes of prices and packs. */
  readonly isDecided = computed(() => {
    const { approval_status_id: status } = this.order() ?? {};
    return status !== ApprovalStatus.OPEN && status !== ApprovalStatus.IN_APPROVAL;
  });

  /** One that was submitted costs what was submitted, and one whose lines have not arrived what they cost there. */
  readonly total = computed(() =>
    this.isOpen() && this.lines().length ? orderTotal(this.lines()) : (this.order()?.price ?? 0),
  );
  /** What it would cost without discounts; nothing where it has none, or its lines have not arrived. */
  readonly totalBeforeDiscounts = computed(() => {
    const before = totalBeforeDiscounts(this.lines());
    return before > this.total() ? before : null;
  });
  readonly weight = computed(() =>
    this.lines().reduce((sum, line) => sum + (line.product_volume ?? 0) * line.quantity, 0),
  );

  constructor(readonly uuid: () => string) {
    inject(UnsavedInputService).whenPageIsLost(() => this.leaveToNextPage(), inject(DestroyRef));
    const opening = effect(() => {
      if (!this.order()) return;
      // What this page leaves itself is for the next one.
      opening.destroy();
      const left = this.nextPage.take<OrderChanges[]>(this.keyOfLeft()) ?? [];
      untracked(() => left.forEach((changes) => void this.change(changes)));
    });
  }

  async reload(): Promise<void> {
    await Promise.all([this.stored.reload(), this.storedLines.reload()]);
  }

  /** Resolves to whether it is stored: the order was still open, and nothing failed. */
  async change(changes: OrderChanges): Promise<boolean> {
    this.unstored.add(changes);
    const write = this.changes
      .save(this.uuid(), changes)
      .catch((error: unknown) => {
        void this.utility.handleError(error, 'direct-order');
        return false;
      })
      .finally(() => this.unstored.delete(changes));
    this.lastWrite = Promise.all([this.lastWrite, write]);
    const isStored = await write;
    // Shown at once: a screen hears of the writes of others a little later.
    await this.reload();
    return isStored;
  }

  /** Stores what stands in a field that somebody types into, and waits until all is written. */
  async settle(): Promise<void> {
    this.leaveField();
    await this.lastWrite;
  }

  private leaveField(): void {
    this.document.querySelector<HTMLElement>(':is(input, textarea):focus')?.blur();
  }

  /** Nothing can be stored any more: the page that is loaded in place of this one does it. */
  private leaveToNextPage(): void {
    this.leaveField();
    for (const changes of this.unstored) this.left.add(changes);
    if (this.left.size) this.nextPage.leave(this.keyOfLeft(), [...this.left]);
  }

  private keyOfLeft(): string {
    return `order.${this.uuid()}`;
  }

  /** Lets what was changed here leave. An order that nobody changed writes and sends nothing. */
  async release(): Promise<void> {
    await this.settle();
    const uuid = this.uuid();
    if (!(await this.orders.isUnsent(uuid))) return;
    // Lines that arrived meanwhile count as well.
    if (await this.changes.save(uuid, {})) await this.savedRecords.send({ table: 'direct_orders', uuid }, 'at once');
  }
}
