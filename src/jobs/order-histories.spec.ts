import type { Injector } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { RowValues } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { FAULTS, randomNumbers } from '../../testing/sync-histories/actions';
import { clock } from '../core/clock';
import { DatabaseService } from '../database/database.service';
import { ApprovalStatus } from '../database/entities/approvals/approval';
import { QueueJob } from '../database/entities/system/queue-job';
import { REQUEST_APPROVAL } from '../services/approvals/approvables';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { saveOrder, type OrderChanges } from '../services/orders/save-order';
import { DirectOrderCascade } from './direct-order-cascade.service';

const ORDER = 'order';

/** Somebody puts an order together and submits it, under faults and restarts, while colleagues change it there. */
class OrderHistory {
  private now = Date.UTC(2024, 4, 1, 10);
  private readonly random: () => number;
  private readonly backend: Backend = createBackend({ empty: true, now: () => this.now });
  private readonly device = new Device(this.backend);
  private app!: Injector;
  private products = 0;
  /** Products on lines that nobody deleted. */
  readonly ordered = new Set<number>();

  constructor(seed: number) {
    this.random = randomNumbers(seed);
  }

  async live(length: number): Promise<void> {
    clock.now = () => this.now;
    this.app = await this.device.logIn('rep.sfa');
    const { id, uuid } = this.backend.data.insert('accounts', record('accounts', {}));
    await keepHere(this.app, 'accounts', [{ id, uuid }]);
    await keepHere(this.app, 'addresses', [{ id: 1, address: 'Main street 1' }]);
    await keepHere(this.app, 'products', Array.from({ length: length + 1 }, (_, product) => ({ id: product, pack_size: 1 }))); // prettier-ignore
    await this.orders.upsertLocalP(record('direct_orders', { uuid: ORDER, account_id: id, delivery_address_id: 1 }));
    const { add, change, remove, changeThere, removeThere, submit, send, synchronise, restart, fail } = this;
    const actions = [add, add, change, remove, changeThere, removeThere, submit, send, send, synchronise, restart, fail, fail]; // prettier-ignore
    for (let step = 0; step < length; step++) {
      this.now += 1000 * (1 + this.whole(90));
      await actions[this.whole(actions.length)].call(this)?.catch(() => undefined);
    }
  }

  /** The network is back, and the order is to be submitted as it is. */
  async settle(): Promise<void> {
    this.backend.faults.clear();
    const { statusHere, here } = await this.outcome();
    if (statusHere === ApprovalStatus.OPEN) {
      if (!here.length) await this.add();
      await this.submit();
    }
    for (let round = 0; round < 2; round++) {
      this.now += 120_000;
      await this.restart();
      await this.send();
      await this.synchronise();
      await this.lines.removeRemoteDeletedLocalData();
    }
  }

  async outcome() {
    const shown = (lines: readonly RowValues[]) =>
      lines.map((line) => `${line['product_id']}: ${line['quantity']}`).sort();
    const here = await this.lines.findLocalP();
    const there = this.backend.data.rows('direct_order_products');
    return {
      unsent: await this.orders.unsentUuids(),
      here: shown(here as unknown as RowValues[]),
      there: shown(there),
      products: there.map((line) => line['product_id'] as number),
      statusHere: (await this.orders.findOneLocalP({ uuid: ORDER }))?.approval_status_id,
      statusThere: this.backend.data.row('direct_orders', ORDER)?.['approval_status_id'],
    };
  }

  end(): Promise<void> {
    return this.device.end();
  }

  private get orders(): DirectOrderService {
    return this.app.get(DirectOrderService);
  }

  private get lines(): DirectOrderProductService {
    return this.app.get(DirectOrderProductService);
  }

  private whole(below: number): number {
    return Math.floor(this.random() * below);
  }

  private async add(): Promise<void> {
    const product_id = ++this.products;
    if (await this.save({ lines: [{ product_id, quantity: 1 }] })) this.ordered.add(product_id);
  }

  private async change(): Promise<void> {
    const line = await this.anyLine();
    if (line) await this.save({ lines: [{ uuid: line.uuid, quantity: 1 + this.whole(1000) }] });
  }

  private async remove(): Promise<void> {
    const line = await this.anyLine();
    if (line && (await this.save({ removed: [line.uuid] }))) this.ordered.delete(line.product_id);
  }

  /** As the screens do: an open order alone, whose submission is taken back. */
  private async save(changes: OrderChanges): Promise<boolean> {
    const { written } = await saveOrder(this.app.get(DatabaseService), ORDER, changes);
    return written.length > 0;
  }

  private async anyLine() {
    const lines = await this.lines.findLocalP();
    return lines.sort((a, b) => a.product_id - b.product_id)[this.whole(lines.length)];
  }

  private async changeThere(): Promise<void> {
    const lines = this.backend.data.rows('direct_order_products');
    const line = lines[this.whole(lines.length)];
    if (line) this.backend.data.change('direct_order_products', line.uuid, { quantity: 1000 + this.whole(1000) });
  }

  private async removeThere(): Promise<void> {
    const lines = this.backend.data.rows('direct_order_products');
    const line = lines[this.whole(lines.length)];
    if (!line) return;
    this.backend.data.remove('direct_order_products', line.uuid);
    this.ordered.delete(line['product_id'] as number);
  }

  private async submit(): Promise<void> {
    await this.orders.upsertLocalP({ uuid: ORDER, ...REQUEST_APPROVAL });
  }

  private async send(): Promise<void> {
    await this.app.get(DirectOrderCascade).push(ORDER, { job: new QueueJob({}), options: {} });
  }

  private async synchronise(): Promise<void> {
    await this.orders.synchronizeOneWayP();
    await this.lines.synchronizeOneWayP();
  }

  private async restart(): Promise<void> {
    this.app = await this.device.restart();
  }

  private async fail(): Promise<void> {
    const kind = FAULTS[this.whole(FAULTS.length)];
    // To a question for one row, and to a deletion, these are the back end's word that it is gone.
    const match = kind === 404 || kind === 422 ? 'PATCH' : '';
    this.backend.faults.add({ kind, match, after: this.whole(3), times: 1 + this.whole(2) });
  }
}

it('submits the order that the user sees, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const { now } = clock;
  const [first, runs] = [Number(process.env['SEED'] ?? 1), Number(process.env['RUNS'] ?? 25)];
  for (let seed = first; seed < first + runs; seed++) {
    const history = new OrderHistory(seed);
    try {
      await history.live(30);
      await history.settle();
      const { unsent, here, there, products, statusHere, statusThere } = await history.outcome();
      const submitted = ApprovalStatus.IN_APPROVAL;
      expect([unsent, statusHere, statusThere], `seed ${seed}`).toEqual([[], submitted, submitted]);
      expect(here, `seed ${seed}`).toEqual(there);
      expect(products, `seed ${seed}`).toEqual([...new Set(products)]);
      expect(products, `seed ${seed}`).toEqual(expect.arrayContaining([...history.ordered]));
    } finally {
      await history.end();
      clock.now = now;
    }
  }
}, 300_000);
