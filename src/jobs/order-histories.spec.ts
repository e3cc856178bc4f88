import type { Injector } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { decide, pendingStep } from '../../dev-server/approval-states';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { RowValues } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { FAULTS, randomNumbers } from '../../testing/sync-histories/actions';
import { clock } from '../core/clock';
import { DatabaseService } from '../database/database.service';
import { ApprovalStatus, ApprovalStepStatus } from '../database/entities/approvals/approval';
import { QueueJob } from '../database/entities/system/queue-job';
import { REQUEST_APPROVAL } from '../services/approvals/approvables';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { saveOrder, type OrderChanges } from '../services/orders/save-order';
import { DirectOrderCascade } from './direct-order-cascade.service';
import { SingleEntitySyncService } from './single-entity-sync.service';
import { StepRunner } from './step-runner';

const ORDER = 'order';
const { OPEN, IN_APPROVAL, APPROVED } = ApprovalStatus;
const SUBMITTED: unknown[] = [IN_APPROVAL, APPROVED];

const shown = (lines: readonly RowValues[]) => lines.map((line) => `${line['product_id']}: ${line['quantity']}`).sort();

/** Somebody puts an order together on two devices and submits it on either, under faults and restarts. */
class OrderHistory {
  private now = Date.UTC(2024, 4, 1, 10);
  private readonly random: () => number;
  private readonly backend: Backend = createBackend({ empty: true, now: () => this.now });
  private readonly devices = [new Device(this.backend), new Device(this.backend)];
  private readonly apps: Injector[] = [];
  /** The device in the user's hand. */
  private place = 0;
  private products = 0;
  /** For each device the products on lines that were added there and that nobody deleted. */
  private readonly ordered = [new Set<number>(), new Set<number>()];
  /** The lines there, right after the back end had taken the submission, and those of the device that submitted. */
  submitted?: { there: string[]; here: string[]; missing: number[] };

  constructor(seed: number) {
    this.random = randomNumbers(seed);
    const { fetch } = this.backend;
    this.backend.fetch = async (request) => {
      try {
        return await fetch(request);
      } finally {
        if (!this.submitted && SUBMITTED.includes(this.statusThere)) await this.noteSubmission();
      }
    };
  }

  async live(length: number): Promise<void> {
    clock.now = () => this.now;
    const { id, uuid } = this.backend.data.insert('accounts', record('accounts', {}));
    for (const device of this.devices) {
      const app = await device.logIn('rep.sfa');
      await keepHere(app, 'accounts', [{ id, uuid }]);
      await keepHere(app, 'addresses', [{ id: 1, address: 'Main street 1' }]);
      await keepHere(app, 'products', Array.from({ length: length + 1 }, (_, product) => ({ id: product, pack_size: 1 }))); // prettier-ignore
      this.apps.push(app);
    }
    await this.orders.upsertLocalP(record('direct_orders', { uuid: ORDER, account_id: id, delivery_address_id: 1 }));
    await this.send();
    this.place = 1;
    await this.synchronise();
    const {
      add,
      change,
      remove,
      changeThere,
      removeThere,
      submit,
      approve,
      send,
      sendLine,
      synchronise,
      restart,
      fail,
    } = this;
    const actions = [add, add, change, change, remove, changeThere, removeThere, submit, approve, send, send, sendLine, synchronise, restart, fail, fail]; // prettier-ignore
    for (let step = 0; step < length; step++) {
      this.now += 1000 * (1 + this.whole(90));
      this.place = this.whole(this.devices.length);
      await actions[this.whole(actions.length)].call(this)?.catch(() => undefined);
    }
  }

  /** The network is back, and the order is to be submitted as it is. */
  async settle(): Promise<void> {
    this.backend.faults.clear();
    for (let round = 0; round < 6; round++) {
      this.place = round % this.devices.length;
      this.now += 120_000;
      await this.restart();
      await this.send();
      await this.synchronise();
      await this.lines.removeRemoteDeletedLocalData();
      if (round !== 2 || this.statusThere !== OPEN) continue;
      if (!(await this.lines.findLocalP()).length) await this.add();
      await this.submit();
    }
  }

  /** What a device shows of the order. */
  async outcome(place: number) {
    this.place = place;
    const order = await this.orders.findOneLocalP({ uuid: ORDER });
    return {
      unsent: [...(await this.app.get(DirectOrderCascade).unsentUuids()), ...(await this.lines.unsentUuids())],
      here: await this.linesHere(),
      there: this.linesThere(),
      statusHere: order?.approval_status_id,
      statusThere: this.statusThere,
    };
  }

  end(): Promise<unknown> {
    return Promise.all(this.devices.map((device) => device.end()));
  }

  private async noteSubmission(): Promise<void> {
    const products = this.backend.data.rows('direct_order_products').map((line) => line['product_id']);
    const missing = [...this.ordered[this.place]].filter((product) => !products.includes(product));
    this.submitted = { there: this.linesThere(), here: [], missing };
    this.submitted.here = await this.linesHere();
  }

  private get statusThere(): unknown {
    return this.backend.data.row('direct_orders', ORDER)?.['approval_status_id'];
  }

  private linesThere(): string[] {
    return shown(this.backend.data.rows('direct_order_products'));
  }

  private async linesHere(): Promise<string[]> {
    return shown((await this.lines.findLocalP()) as unknown as RowValues[]);
  }

  private get app(): Injector {
    return this.apps[this.place];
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
    if (await this.save({ lines: [{ product_id, quantity: 1 }] })) this.ordered[this.place].add(product_id);
  }

  private async change(): Promise<void> {
    const line = await this.anyLine();
    if (line) await this.save({ lines: [{ uuid: line.uuid, quantity: 1 + this.whole(1000) }] });
  }

  private async remove(): Promise<void> {
    const line = await this.anyLine();
    if (line && (await this.save({ removed: [line.uuid] }))) this.forget(line.product_id);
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

  /** Colleagues leave alone what was submitted. */
  private anyLineThere() {
    const lines = this.statusThere === OPEN ? this.backend.data.rows('direct_order_products') : [];
    return lines[this.whole(lines.length)];
  }

  private async changeThere(): Promise<void> {
    const line = this.anyLineThere();
    if (line) this.backend.data.change('direct_order_products', line.uuid, { quantity: 1000 + this.whole(1000) });
  }

  private async removeThere(): Promise<void> {
    const line = this.anyLineThere();
    if (!line) return;
    this.backend.data.remove('direct_order_products', line.uuid);
    this.forget(line['product_id'] as number);
  }

  private forget(product: number): void {
    for (const products of this.ordered) products.delete(product);
  }

  /** An order that is submitted here already offers no button. */
  private async submit(): Promise<void> {
    const order = await this.orders.findOneLocalP({ uuid: ORDER });
    if (order?.approval_status_id === OPEN) await this.orders.upsertLocalP({ uuid: ORDER, ...REQUEST_APPROVAL });
  }

  private async approve(): Promise<void> {
    const order = this.backend.data.row('direct_orders', ORDER);
    const step = order && pendingStep(this.backend.data, 'direct_orders', order);
    if (step) decide(this.backend.data, step, { status_id: ApprovalStepStatus.APPROVED });
  }

  private send(): Promise<void> {
    return this.runJob('direct_orders', ORDER);
  }

  private async sendLine(): Promise<void> {
    const [line] = await this.lines.unsentUuids();
    if (line) await this.runJob('direct_order_products', line);
  }

  private runJob(table: string, uuid: string): Promise<void> {
    return this.app.get(SingleEntitySyncService).singleEntitySync({ table, uuid }, new QueueJob({}));
  }

  /** One edition sends with it, the other only reads. */
  private async synchronise(): Promise<void> {
    const way = this.whole(2) ? 'one-way' : 'two-way';
    const runner = this.app.get(StepRunner);
    await runner.run(runner.operations([`DirectOrderService ${way}`, `DirectOrderProductService ${way}`]), 'orders');
  }

  private async restart(): Promise<void> {
    this.apps[this.place] = await this.devices[this.place].restart();
  }

  private async fail(): Promise<void> {
    const kind = FAULTS[this.whole(FAULTS.length)];
    // To a question for one row, and to a deletion, these are the back end's word that it is gone.
    const match = kind === 404 || kind === 422 ? 'PATCH' : '';
    this.backend.faults.add({ kind, match, after: this.whole(3), times: 1 + this.whole(2) });
  }
}

it('submits the order that the user sees, and keeps it so on both sides, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const { now } = clock;
  const [first, runs] = [Number(process.env['SEED'] ?? 1), Number(process.env['RUNS'] ?? 25)];
  for (let seed = first; seed < first + runs; seed++) {
    const history = new OrderHistory(seed);
    try {
      await history.live(30);
      await history.settle();
      expect(history.submitted, `seed ${seed}`).toMatchObject({ here: history.submitted?.there, missing: [] });
      for (const place of [0, 1]) {
        const { unsent, here, there, statusHere, statusThere } = await history.outcome(place);
        const story = `seed ${seed}, device ${place}`;
        expect([unsent, statusHere], story).toEqual([[], statusThere]);
        expect([here, there], story).toEqual([history.submitted!.there, history.submitted!.there]);
      }
    } finally {
      await history.end();
      clock.now = now;
    }
  }
}, 300_000);
