import { decide, pendingStep } from '../../dev-server/approval-states';
import type { RowValues } from '../../dev-server/table';
import { DatabaseService } from '../../src/database/database.service';
import { ApprovalStatus, ApprovalStepStatus } from '../../src/database/entities/approvals/approval';
import { DirectOrderCascade } from '../../src/jobs/direct-order-cascade.service';
import { REQUEST_APPROVAL } from '../../src/services/approvals/approvables';
import { DirectOrderProductService } from '../../src/services/orders/direct-order-product.service';
import { DirectOrderService } from '../../src/services/orders/direct-order.service';
import { saveOrder, type OrderChanges } from '../../src/services/orders/save-order';
import { keepHere } from '../local-rows';
import { record } from '../records';
import type { Breach } from './history';
import { differences, TwoDevices, type Event } from './two-devices';

const ORDER = 'order';
const PRODUCTS = 100;
const { OPEN, IN_APPROVAL, APPROVED } = ApprovalStatus;

const shown = (lines: readonly RowValues[]) => lines.map((line) => `${line['product_id']}: ${line['quantity']}`).sort();

/** An order is put together and submitted on either device. What was submitted must stay so, and be what its user saw. */
export class SubmittedOrder extends TwoDevices {
  private products = 0;
  /** For each device the products on lines that were added there and that nobody deleted. */
  private readonly ordered = [new Set<number>(), new Set<number>()];
  /** The lines there, right after the back end had taken the submission, and those of the device that submitted. */
  private submitted?: { there: string[]; here: string[]; seen: string[]; missing: number[] };
  /** For each device the lines when its user submitted them. */
  private readonly seen: string[][] = [];

  protected async begin(): Promise<void> {
    const { fetch } = this.backend;
    this.backend.fetch = (request) => fetch(request).finally(() => this.noteSubmission());
    const { id, uuid } = this.backend.data.insert('accounts', record('accounts', {}));
    for (const app of this.apps) {
      await keepHere(app, 'accounts', [{ id, uuid }]);
      await keepHere(app, 'addresses', [{ id: 1, address: 'Main street 1' }]);
      await keepHere(
        app,
        'products',
        Array.from({ length: PRODUCTS }, (_, place) => ({ id: place, pack_size: 1 })),
      );
    }
    await this.orders.upsertLocalP(record('direct_orders', { uuid: ORDER, account_id: id, delivery_address_id: 1 }));
    await this.send();
    this.place = 1;
    await this.synchronise();
  }

  protected events(): Event[] {
    const { add, change, remove, changeThere, removeThere, submit, approve, send, sendLine, synchronise } = this;
    return [add, add, change, change, remove, changeThere, removeThere, submit, approve, send, send, sendLine, synchronise]; // prettier-ignore
  }

  protected async settle(): Promise<void> {
    for (let round = 0; round < 6; round++) {
      await this.takeNext();
      await this.send();
      await this.synchronise();
      await this.lines.removeRemoteDeletedLocalData();
      if (round !== 2 || this.statusThere !== OPEN) continue;
      if (!(await this.lines.findLocalP()).length) await this.add();
      await this.submit();
    }
  }

  protected async breaches(): Promise<Breach[]> {
    if (!this.submitted) return ['The order was never submitted.'];
    const { here, seen, there, missing } = this.submitted;
    const found = [
      ...differences({
        'what was submitted': [there, here],
        'what its user saw': [seen, there],
        'lines that were not submitted': [missing, []],
      }),
      ...differences({ 'the order there': [this.linesThere(), there] }),
    ];
    for (this.place = 0; this.place < this.apps.length; this.place++) {
      const order = await this.orders.findOneLocalP({ uuid: ORDER });
      const unsent = [...(await this.app.get(DirectOrderCascade).unsentUuids()), ...(await this.lines.unsentUuids())];
      const compared = differences({
        'its status': [order?.approval_status_id, this.statusThere],
        'its lines': [await this.linesHere(), there],
        'what waits to be sent': [unsent, []],
      });
      found.push(...compared.map((each) => `device ${this.place}, ${each}`));
    }
    return found;
  }

  private async noteSubmission(): Promise<void> {
    if (this.submitted || ![IN_APPROVAL, APPROVED].includes(this.statusThere as ApprovalStatus)) return;
    const products = this.backend.data.rows('direct_order_products').map((line) => line['product_id']);
    const missing = [...this.ordered[this.place]].filter((product) => !products.includes(product));
    this.submitted = { there: this.linesThere(), here: [], seen: this.seen[this.place], missing };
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

  private get orders(): DirectOrderService {
    return this.app.get(DirectOrderService);
  }

  private get lines(): DirectOrderProductService {
    return this.app.get(DirectOrderProductService);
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
    if (order?.approval_status_id !== OPEN || order.request_approval) return;
    this.seen[this.place] = await this.linesHere();
    await this.orders.upsertLocalP({ uuid: ORDER, ...REQUEST_APPROVAL });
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

  /** One edition sends with it, the other only reads. */
  private synchronise(): Promise<void> {
    const way = this.whole(2) ? 'one-way' : 'two-way';
    return this.runSteps([`DirectOrderService ${way}`, `DirectOrderProductService ${way}`]);
  }
}
