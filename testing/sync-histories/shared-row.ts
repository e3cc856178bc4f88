import type { FaultKind } from '../../dev-server/faults';
import { KEPT_HERE } from '../../dev-server/writes';
import type { SyncableEntity } from '../../src/database/entity';
import { tableInfo, type ColumnInfo } from '../../src/database/table-info';
import { entityClassOf } from '../../src/database/tables';
import { SINGLE_ENTITY_SYNC_HANDLERS } from '../../src/jobs/senders-by-table';
import { MODEL_SERVICES, ModelServices, type ServiceName } from '../../src/services/model-services';
import { AuthenticatedUserService } from '../../src/session/authenticated-user.service';
import type { BaseRemoteModelService } from '../../src/sync/base-remote-model.service';
import { localTable } from '../local-rows';
import { record } from '../records';
import { isWorkedOut } from '../user-edits';
import type { Breach } from './history';
import { differences, TwoDevices, type Event } from './two-devices';

const ROW = '00000000-0000-4000-8000-000000000001';
/**
 * Cases, attendees and favourites are only created, a photo needs its file, and the steps of an approval are the back
 * end's.
 */
const OTHERS = /^(cases|attendees|user_.*|attachments|approvals)$/;
/** Where a row belongs, and what the app decides about it. */
const PLACES =
  /^(id|uuid|owner_id|created_by_id|modified_by_id|synced_at|created_at|updated_at|deleted_at|needs_sync|month|year|version|is_open)$|_(uuid|type)$|^(account|specification|project|visit_plan|taskable|eventable|targetable|attendable|respondable|direct_order|approvable|survey_response|account_opportunity|specification_nen2767_score)_id$/;

/** The tables that devices write. */
export const SHARED_TABLES = Object.keys(SINGLE_ENTITY_SYNC_HANDLERS).filter((table) => !OTHERS.test(table));

type Service = BaseRemoteModelService<SyncableEntity>;

/**
 * Two devices and the office write in one row of any table. In the end no value stands that somebody has knowingly
 * replaced, all three have the same, and nothing waits.
 */
export class SharedRow extends TwoDevices {
  /** What cannot be read before it is sent may leave over what somebody else has written since. */
  protected override readonly onlyForChanges: FaultKind[] = [404, 422, 500];
  private marks = 0;
  /** For each column the values that somebody saw when he wrote another one. */
  private readonly replaced = new Map<string, Set<unknown>>();

  constructor(
    private readonly table: string,
    seed: number,
  ) {
    super(seed, table === 'direct_orders' || table === 'direct_order_products' ? 'rep.sfa' : 'rep.quorvane');
  }

  protected async begin(): Promise<void> {
    const { id: owner_id } = (await this.app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
    const row = record(this.table, { uuid: ROW, owner_id, ...this.values(this.units.flat()) });
    this.backend.data.insert(this.table, row);
    for (this.place = 0; this.place < this.apps.length; this.place++) await this.read();
  }

  protected events(): Event[] {
    const { edit, editThere, read, send } = this;
    return [edit, edit, edit, editThere, read, read, send, send];
  }

  protected async settle(): Promise<void> {
    for (let round = 0; round < 4; round++) {
      await this.takeNext();
      await this.send();
      await this.read();
    }
  }

  protected async breaches(): Promise<Breach[]> {
    const names = this.units.flat().map(({ name }) => name);
    const there = this.backend.data.row(this.table, ROW)!;
    const old = names.filter((name) => this.replaced.get(name)?.has(this.seen(there, name)));
    const found = differences({ 'columns with a value that was replaced': [old, []] });
    for (this.place = 0; this.place < this.apps.length; this.place++) {
      const here = (await this.here())!;
      const others = names.filter((name) => this.seen(here, name) !== this.seen(there, name));
      const compared = differences({ 'other columns than there': [others, []], 'it waits': [here.needsSync(), false] });
      found.push(...compared.map((each) => `device ${this.place}, ${each}`));
    }
    return found;
  }

  /** Columns that one choice writes, and each other column. */
  private get units(): ColumnInfo[][] {
    const { table, merging = {} } = entityClassOf(this.table);
    const columns = tableInfo(table).columns.filter(
      ({ name }) =>
        !PLACES.test(name) &&
        !KEPT_HERE[this.table]?.includes(name) &&
        !isWorkedOut(this.table, name) &&
        !(name in (merging.workedOut ?? {})),
    );
    const together = (merging.together ?? []).map((unit) => [...unit.choice, ...unit.columns]);
    const chosen = together.map((names) => columns.filter(({ name }) => names.includes(name)));
    const alone = columns.filter((column) => !chosen.flat().includes(column));
    return [...chosen, ...alone.map((column) => [column])].filter(({ length }) => length);
  }

  private async edit(): Promise<void> {
    const here = (await this.here())!;
    const changes = this.changes(here);
    await (await this.service()).upsertLocalP({ uuid: ROW, ...changes });
  }

  private editThere(): void {
    const there = this.backend.data.row(this.table, ROW)!;
    this.backend.data.change(this.table, ROW, this.changes(there));
  }

  private async read(): Promise<void> {
    await (await this.service()).readAgain([ROW]);
  }

  private async send(): Promise<void> {
    await (await this.service()).push(ROW);
  }

  private here(): Promise<SyncableEntity | null> {
    return localTable(this.app, this.table).findOne({ uuid: ROW }) as Promise<SyncableEntity | null>;
  }

  private async service(): Promise<Service> {
    const names = (Object.keys(MODEL_SERVICES) as ServiceName[]).filter(
      (name) => MODEL_SERVICES[name].table === this.table,
    );
    const services = await Promise.all(names.map((name) => this.app.get(ModelServices).find(name)));
    return services.find((service) => 'readAgain' in service) as unknown as Service;
  }

  /** New values for some columns, whose present ones are replaced by somebody who has seen them. */
  private changes(row: object): Record<string, unknown> {
    const chosen = this.units.filter(() => this.whole(3) === 0).flat();
    for (const { name } of chosen) {
      if (!this.replaced.has(name)) this.replaced.set(name, new Set());
      this.replaced.get(name)!.add(this.seen(row, name));
    }
    return this.values(chosen);
  }

  private values(columns: ColumnInfo[]): Record<string, unknown> {
    const mark = ++this.marks;
    return Object.fromEntries(columns.map((column) => [column.name, valueOf(column, mark)]));
  }

  private seen(row: object, name: string): string {
    const value: unknown = Reflect.get(row, name);
    return typeof value === 'object' ? JSON.stringify(value) : String(value);
  }
}

function valueOf({ name, kind }: ColumnInfo, mark: number): unknown {
  if (kind === 'json') return `[${mark}]`;
  if (kind !== 'text') return mark;
  // A visit ends after it began.
  if (/(date|_at|datetime|^start|^end)$/.test(name))
    return `20${name.includes('end') ? 30 : 24}-05-06 07:${String(mark).padStart(2, '0')}:00`;
  return `text ${mark}`;
}
