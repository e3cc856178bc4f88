import type { Injector } from '@angular/core';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Faults, type FaultKind } from '../../dev-server/faults';
import { clock } from '../../src/core/clock';
import { Timers } from '../../src/core/timers';
import type { SyncableEntity } from '../../src/database/entity';
import type { BaseRemoteModelService } from '../../src/sync/base-remote-model.service';
import { PartFailures } from '../../src/sync/part-failures';
import { JobHandlers } from '../../src/sync/queue/job-handlers';
import { JobQueueStateService } from '../../src/sync/queue/job-queue-state.service';
import { JobQueueService } from '../../src/sync/queue/job-queue.service';
import { Device } from '../device';
import { localTable } from '../local-rows';
import { VirtualTimers } from '../timers';
import type { Action } from './actions';
import { chosenFrom, partRows, type PartRow } from './part-rows';
import type { Subject } from './subject';

/** Statuses that refuse a change. In answer to a deletion or to a read of one row they say that the row is gone. */
const REFUSALS: FaultKind[] = [404, 422];
const START = Date.UTC(2024, 4, 1, 10);
/** So few rows that much happens to each. */
const ROWS = 6;
const HALF_AN_HOUR = 1_800_000;
/** In this time everything that is not refused must have been sent, once the back end works again. */
const PATIENCE = 15 * 60_000;
/** The same for what was refused, which is tried less often. */
const PATIENCE_AFTER_REFUSALS = 3 * 3_600_000;
const USER = 'rep.quorvane';

/** An edit that was lost, a row that differs or a job that still waits, in words. */
export type Breach = string;

export interface Outcome {
  breaches: Breach[];
  faults: ReadonlyMap<FaultKind, number>;
}

/** One device and its back end live through a history; in the end both must hold the same rows and no edit is lost. */
export class History {
  /** Time passes only when the history says so. The queue's jobs run in it. */
  private readonly timers = new VirtualTimers(START);
  private deviceAhead = 0;
  private marks = 0;
  private readonly backend: Backend;
  private readonly device: Device;
  private app!: Injector;
  private readonly edits = new Map<string, PartRow & { at: string }>();
  /** The marks that somebody else wrote on the back end. */
  private readonly marksThere = new Set<string>();
  /** When somebody else last changed or deleted a row there, by the back end's clock. */
  private readonly changedThere = new Map<string, string>();
  private readonly deletedThere = new Set<string>();
  /** When the user deleted a row, by the device's clock. */
  private readonly deletedHere = new Map<string, string>();
  private readonly outage = { faults: new Faults(), end: 0 };
  private readonly meanwhile: { request: number; action: Action }[] = [];
  private requests = 0;

  private constructor(private readonly subject: Subject) {
    this.backend = createBackend({ empty: true, now: () => this.timers.now });
    const { fetch } = this.backend;
    const interrupted: Backend = {
      ...this.backend,
      fetch: async (request) => {
        await this.interrupt();
        if (this.timers.now >= this.outage.end) this.outage.faults.clear();
        const answer = await this.outage.faults.answer(request, () => fetch(request));
        await this.interrupt();
        return answer;
      },
    };
    this.device = new Device(interrupted, [{ provide: Timers, useValue: this.timers }]);
  }

  static async run(actions: Action[], subject: Subject): Promise<Outcome> {
    const now = clock.now;
    const history = new History(subject);
    clock.now = () => history.timers.now + history.deviceAhead;
    try {
      history.app = await history.device.logIn(USER);
      await history.startQueue();
      subject.prepare?.(history.backend.data);
      for (let row = 0; row < ROWS / subject.parts.length; row++) history.createThere();
      // Old rows, which no later read brings again.
      history.timers.now += 24 * HALF_AN_HOUR;
      for (const action of actions) await history.live(action);
      return { breaches: await history.settle(), faults: history.faultsMet() };
    } finally {
      await history.device.end();
      clock.now = now;
    }
  }

  private faultsMet(): ReadonlyMap<FaultKind, number> {
    const met = new Map(this.backend.faults.met);
    for (const [kind, times] of this.outage.faults.met) met.set(kind, (met.get(kind) ?? 0) + times);
    return met;
  }

  private get services(): BaseRemoteModelService<SyncableEntity>[] {
    return this.subject.services.map((service) => this.app.get(service));
  }

  private get sender() {
    return this.app.get(this.subject.sender);
  }

  private get queue(): JobQueueService {
    return this.app.get(JobQueueService);
  }

  private get isSyncGivenUp(): boolean {
    return this.app.get(JobQueueStateService).isSyncGivenUp;
  }

  /** As the app does at its start: stored jobs go on, and edits that have none get one. */
  private async startQueue(): Promise<void> {
    const handlers = this.app.get(JobHandlers);
    const { sender } = this;
    const records = localTable(this.app, this.subject.parts[0].table);
    handlers.register('singleEntitySync', async ({ uuid }: { uuid: string }) => {
      const record = (await records.findOne({ uuid })) as SyncableEntity | null;
      if (record) await sender.push(uuid);
    });
    handlers.register('fullSync', () => this.synchronise({ kind: 'two-way', row: 0 }));
    handlers.register('processAppHooks', async () => undefined);
    this.queue.givenUp$.subscribe(({ job }) => {
      if (job.payload_value.event === 'fullSync') void this.sendWhatWasLeft();
    });
    await this.queue.boot();
    await this.sendWhatWasLeft();
  }

  private async sendWhatWasLeft(): Promise<void> {
    const { sender } = this;
    const waiting = new Set((await this.queue.findLocalP({})).map((job) => job.payload_value.eventParams?.['uuid']));
    for (const uuid of await sender.unsentUuids()) if (!waiting.has(uuid)) await this.send(uuid);
  }

  private send(uuid: string): Promise<void> {
    return this.queue.dispatchSingleEntitySync({ table: this.subject.parts[0].table, uuid });
  }

  private async live(action: Action): Promise<void> {
    // Dates are kept in seconds, and much may happen within one.
    this.timers.now += 100;
    switch (action.kind) {
      case 'edit':
        return this.edit(action.row);
      case 'create':
        return this.create();
      case 'delete':
        return this.delete(action.row);
      case 'edit there':
        return this.editThere(action.row);
      case 'create there':
        return this.createThere();
      case 'delete there':
        return this.deleteThere(action.row);
      case 'restart':
        this.timers.stop();
        this.app = await this.device.restart();
        return this.startQueue();
      case 'time':
        this.timers.now += action.seconds * 1000;
        return;
      case 'jobs':
        return this.timers.advance(action.seconds * 1000);
      case 'offline':
        this.device.network.online = false;
        return;
      case 'online':
        this.device.network.online = true;
        return;
      case 'device clock':
        this.deviceAhead = action.seconds * 1000;
        return;
      case 'fault':
        this.backend.faults.add({
          ...action,
          kind: action.fault,
          match: REFUSALS.includes(action.fault) ? this.subject.change : '',
        });
        return;
      case 'outage':
        this.outage.faults.clear();
        this.outage.faults.add({ kind: action.fault });
        this.outage.end = this.timers.now + action.minutes * 60_000;
        return;
      case 'broken table': {
        const path = this.services[action.row % this.services.length].getMobileApiPath();
        const match = action.isRead ? `GET ${path}` : this.subject.change;
        this.outage.faults.clear();
        this.outage.faults.add({ kind: action.fault, match });
        this.outage.end = this.timers.now + action.minutes * 60_000;
        return;
      }
      case 'full sync':
        return this.queue.createSyncJob();
      case 'refuse': {
        const refused = chosenFrom(await this.here(), action.row);
        if (refused) this.backend.refused.add(refused.uuid);
        return;
      }
      case 'meanwhile':
        this.meanwhile.push(action);
        return;
      default:
        await this.synchronise(action).catch(() => undefined);
        this.meanwhile.length = 0;
        this.requests = 0;
    }
  }

  private async synchronise({ kind, row }: Action & { row: number }): Promise<void> {
    const met = new Set<string>();
    if (kind === 'send') {
      const unsent = await this.sender.unsentUuids();
      // One record, or all of them side by side.
      const sent = row % 3 ? unsent.slice(row % (unsent.length || 1)).slice(0, 1) : unsent;
      await new PartFailures().attemptSideBySide(sent, (uuid) => this.sender.push(uuid));
      return;
    }
    for (const service of this.services) {
      if (kind === 'two-way') await service.synchronizeP();
      if (kind === 'one-way') await service.synchronizeOneWayP();
      if (kind === 'from the initial date') await service.synchronizeFromInitialDate();
      if (kind === 'first') await service.synchronizeFirst(met);
      if (kind === 'rows gone') await service.removeRemoteDeletedLocalData();
    }
  }

  private async interrupt(): Promise<void> {
    const place = this.meanwhile.findIndex(({ request }) => request === this.requests);
    this.requests++;
    if (place >= 0) await this.live(this.meanwhile.splice(place, 1)[0].action);
  }

  private async edit(row: number): Promise<void> {
    const chosen = chosenFrom(await this.here(), row);
    if (!chosen) return;
    const { part, uuid } = chosen;
    const entity = await localTable(this.app, part.table).findOne({ uuid });
    const mark = this.nextMark();
    Reflect.set(entity!, part.column, mark);
    await localTable(this.app, part.table).save([entity!]);
    await this.edited([chosen], mark);
  }

  private async create(): Promise<void> {
    const before = new Set((await this.here()).map(({ uuid }) => uuid));
    const mark = this.nextMark();
    await this.subject.create(this.app, mark);
    await this.edited(
      (await this.here()).filter(({ uuid }) => !before.has(uuid)),
      mark,
    );
  }

  /** Others may write, and take further numbers, before this ends. */
  private async edited(rows: PartRow[], mark: number): Promise<void> {
    for (const row of rows) {
      const entity = await localTable(this.app, row.part.table).findOne({ uuid: row.uuid });
      const { updated_at: at } = entity as SyncableEntity;
      this.edits.set(row.uuid, { ...row, mark: String(mark), at: at! });
    }
    // Not every screen queues a job: such edits leave with the next synchronisation.
    if (mark % 3 || this.isSyncGivenUp) await this.send(rows[0].record);
  }

  private async delete(row: number): Promise<void> {
    const chosen = chosenFrom(await this.here(), row, ({ part }) => !part.staysWithRecord);
    if (!chosen) return;
    const { part, uuid, record } = chosen;
    const service = this.services.find((each) => each.getTableName() === part.table)!;
    await service.deleteP((await service.findOneLocalP({ uuid }))!);
    this.edits.delete(uuid);
    this.deletedHere.set(uuid, (await service.findOneLocalP({ uuid }))?.updated_at ?? '');
    if (this.isSyncGivenUp) await this.send(record);
  }

  private createThere(): void {
    const mark = this.nextMark();
    this.marksThere.add(String(mark));
    this.subject.createThere(this.backend.data, mark);
  }

  private editThere(row: number): void {
    const chosen = chosenFrom(this.there(), row);
    if (!chosen) return;
    const mark = this.nextMark();
    this.marksThere.add(String(mark));
    const changed = this.backend.data.change(chosen.part.table, chosen.uuid, { [chosen.part.column]: mark });
    this.changedThere.set(chosen.uuid, String(changed.updated_at));
  }

  private deleteThere(row: number): void {
    const chosen = chosenFrom(this.there(), row, ({ part }) => !part.staysWithRecord);
    if (!chosen) return;
    this.backend.data.remove(chosen.part.table, chosen.uuid);
    this.deletedThere.add(chosen.uuid);
  }

  private nextMark(): number {
    return ++this.marks;
  }

  /** The rows on the device, apart from what belongs to a deleted record. */
  private async here({ withDeleted = false } = {}): Promise<PartRow[]> {
    const tables = await Promise.all(this.subject.parts.map(({ table }) => localTable(this.app, table).find({})));
    return partRows(this.subject.parts, tables, withDeleted);
  }

  private there(): PartRow[] {
    return partRows(
      this.subject.parts,
      this.subject.parts.map(({ table }) => this.backend.data.rows(table)),
    );
  }

  /** The network is back and nobody types: what waits here must leave by itself. */
  private async settle(): Promise<Breach[]> {
    this.backend.faults.clear();
    this.outage.faults.clear();
    this.meanwhile.length = 0;
    this.device.network.online = true;
    // As when the network returns. After a synchronisation that was given up nothing may wait for that.
    if (!this.isSyncGivenUp) await this.sendWhatWasLeft();
    await this.timers.advance(PATIENCE);
    const keptBack = await this.keptBack();
    this.backend.refused.clear();
    await this.timers.advance(PATIENCE_AFTER_REFUSALS);
    const waiting = await this.waitingJobs();
    await this.synchronise({ kind: 'two-way', row: 0 });
    await this.synchronise({ kind: 'rows gone', row: 0 });
    return [...keptBack, ...waiting, ...(await this.differences()), ...this.lostEdits(), ...this.lostDeletions()];
  }

  /** What the back end refuses stays here, and a new record keeps its parts; but nothing else. */
  private async keptBack(): Promise<Breach[]> {
    const rows = await this.here({ withDeleted: true });
    const refused = rows.filter(({ uuid }) => this.backend.refused.has(uuid));
    const breaches: Breach[] = [];
    for (const row of rows) {
      const { entity, record, isGone } = await this.stored(row);
      const isHeld = refused.some((other) => {
        if (other.uuid === row.uuid) return true;
        // The record and what stays with it are sent as one.
        const isWhole = !other.part.record || other.part.staysWithRecord;
        return isWhole && other.record === row.record && (!record.id || !row.part.record || row.part.staysWithRecord);
      });
      if (entity.needsSync() && !isHeld && !isGone) {
        breaches.push(`${row.part.table} ${row.uuid} is kept back by what was refused: ${row.mark}`);
      }
    }
    return breaches;
  }

  private async waitingJobs(): Promise<Breach[]> {
    const gone = new Set<unknown>();
    for (const row of await this.here({ withDeleted: true })) {
      if ((await this.stored(row)).isGone) gone.add(row.record);
    }
    const jobs = (await this.queue.findLocalP({})).filter((job) => !gone.has(job.payload_value.eventParams?.['uuid']));
    return jobs.map(({ name, status, payload }) => `a job still waits: ${name}, ${status}, ${payload}`);
  }

  /** A row and its record as they are stored here. */
  private async stored({ part, uuid, record: recordUuid }: PartRow) {
    const entity = (await localTable(this.app, part.table).findOne({ uuid })) as SyncableEntity;
    const records = localTable(this.app, this.subject.parts[0].table);
    const record = (await records.findOne({ uuid: recordUuid })) as SyncableEntity;
    // Nobody here knows that the back end once had the row, so its refusal stands and the row stays.
    const isGone = (!entity.id && this.deletedThere.has(uuid)) || (!record.id && this.deletedThere.has(recordUuid));
    return { entity, record, isGone };
  }

  private async differences(): Promise<Breach[]> {
    const here = new Map((await this.here({ withDeleted: true })).map((row) => [row.uuid, row]));
    const there = new Map(this.there().map((row) => [row.uuid, row]));
    const breaches: Breach[] = [];
    for (const [uuid, row] of here) {
      const other = there.get(uuid);
      const { entity, isGone } = await this.stored(row);
      if (isGone) continue;
      const name = `${row.part.table} ${uuid}`;
      if (entity.needsSync()) breaches.push(`${name} still waits to be sent: ${row.mark}`);
      else if (!other) breaches.push(`${name} is only here: ${row.mark}`);
      else if (other.mark !== row.mark) breaches.push(`${name} is ${row.mark} here and ${other.mark} there`);
    }
    for (const [uuid, { part, mark }] of there) {
      if (!here.has(uuid)) breaches.push(`${part.table} ${uuid} is only there: ${mark}`);
    }
    return breaches;
  }

  /** An edit may be missing only where the back end's row was later, or was deleted there. */
  private lostEdits(): Breach[] {
    return [...this.edits.values()].flatMap(({ part, uuid, record, mark, at }) => {
      const found = String(this.backend.data.row(part.table, uuid)?.[part.column]);
      const isDeleted = [uuid, record].some((each) => this.deletedThere.has(each) || this.deletedHere.has(each));
      if (found === mark || isDeleted) return [];
      const later = this.changedThere.get(uuid);
      if (later && (later > at || this.marksThere.has(found))) return [];
      return `the edit "${mark}" of ${part.table} ${uuid} is lost: ${found}`;
    });
  }

  /** The same holds for what the user deleted. */
  private lostDeletions(): Breach[] {
    const there = new Set(this.there().map(({ uuid }) => uuid));
    return [...this.deletedHere].flatMap(([uuid, at]) => {
      const later = this.changedThere.get(uuid);
      return !there.has(uuid) || (later && later > at) ? [] : `${uuid} was deleted here and lives on there`;
    });
  }
}
