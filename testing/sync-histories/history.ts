import { Injectable, type Injector } from '@angular/core';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import { clock } from '../../src/core/clock';
import { Contact } from '../../src/database/entities/contacts/contact';
import { Timers } from '../../src/core/timers';
import { BaseRemoteModelService } from '../../src/sync/base-remote-model.service';
import { JobHandlers } from '../../src/sync/queue/job-handlers';
import { JobQueueService } from '../../src/sync/queue/job-queue.service';
import { Device } from '../device';
import { VirtualTimers } from '../timers';
import type { Action } from './actions';

/** Small pages, so that rows move between them. */
@Injectable({ providedIn: 'root' })
class Contacts extends BaseRemoteModelService<Contact> {
  readonly modelType = Contact;
  readonly tableAlias = 'contact';
  readonly modelApiPath = 'contacts';
  readonly modelStorageKey = 'contacts';
  override readonly limit = 4;
}

/** To a deletion or a question for one row they are the back end's word that the row is gone. */
const REFUSALS: FaultKind[] = [404, 422];
const START = Date.UTC(2024, 4, 1, 10);
const ROWS = 6;
const HALF_AN_HOUR = 1_800_000;
const USER = 'rep.quorvane';

/** What a history left behind that the promise does not allow. */
export type Breach = string;

export interface Outcome {
  breaches: Breach[];
  faults: ReadonlyMap<FaultKind, number>;
}

/** One device and its back end live through a history; in the end both must hold the same rows and no edit is lost. */
export class History {
  /** Passes only when the history says so, and lets the queue's jobs run. */
  private readonly timers = new VirtualTimers(START);
  private deviceAhead = 0;
  private texts = 0;
  private readonly backend: Backend;
  private readonly device: Device;
  private app!: Injector;
  private readonly edits = new Map<string, { text: string; at: string }>();
  /** When somebody else last changed or deleted a row there, by the back end's clock. */
  private readonly changedThere = new Map<string, string>();
  private readonly deletedThere = new Set<string>();
  /** When the user deleted a row, by the device's clock. */
  private readonly deletedHere = new Map<string, string>();
  private readonly meanwhile: { request: number; action: Action }[] = [];
  private requests = 0;

  private constructor() {
    this.backend = createBackend({ empty: true, now: () => this.timers.now });
    const { fetch } = this.backend;
    const interrupted: Backend = {
      ...this.backend,
      fetch: async (request) => {
        await this.interrupt();
        const answer = await fetch(request);
        await this.interrupt();
        return answer;
      },
    };
    this.device = new Device(interrupted, [{ provide: Timers, useValue: this.timers }]);
  }

  static async run(actions: Action[]): Promise<Outcome> {
    const now = clock.now;
    const history = new History();
    clock.now = () => history.timers.now + history.deviceAhead;
    try {
      history.app = await history.device.logIn(USER);
      await history.startQueue();
      for (let row = 0; row < ROWS; row++) history.createThere();
      // Old rows, which no later read brings again.
      history.timers.now += 24 * HALF_AN_HOUR;
      for (const action of actions) await history.live(action);
      return { breaches: await history.settle(), faults: history.backend.faults.met };
    } finally {
      await history.device.end();
      clock.now = now;
    }
  }

  private get contacts(): Contacts {
    return this.app.get(Contacts);
  }

  private get queue(): JobQueueService {
    return this.app.get(JobQueueService);
  }

  /** As the app does at its start: stored jobs go on, and edits that have none get one. */
  private async startQueue(): Promise<void> {
    const handlers = this.app.get(JobHandlers);
    const { contacts } = this;
    handlers.register('singleEntitySync', async ({ uuid }: { uuid: string }) => void (await contacts.push(uuid)));
    handlers.register('processAppHooks', async () => undefined);
    await this.queue.boot();
    const waiting = new Set((await this.queue.findLocalP({})).map((job) => job.payload_value.eventParams?.['uuid']));
    for (const uuid of await contacts.unsentUuids()) if (!waiting.has(uuid)) await this.send(uuid);
  }

  private send(uuid: string): Promise<void> {
    return this.queue.dispatchSingleEntitySync({ table: 'contacts', uuid });
  }

  private async live(action: Action): Promise<void> {
    this.timers.now += 1000;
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
          match: REFUSALS.includes(action.fault) ? 'PATCH' : '',
        });
        return;
      case 'meanwhile':
        this.meanwhile.push(action);
        return;
      default:
        await this.synchronise(action).catch(() => undefined);
        this.meanwhile.length = 0;
        this.requests = 0;
    }
  }

  private async synchronise({ kind, row }: Action & { row: number }): Promise<unknown> {
    if (kind === 'two-way') return this.contacts.synchronizeP();
    if (kind === 'one-way') return this.contacts.synchronizeOneWayP();
    if (kind === 'from the initial date') return this.contacts.synchronizeFromInitialDate();
    if (kind === 'first') return this.contacts.synchronizeFirst(new Set());
    if (kind === 'rows gone') return this.contacts.removeRemoteDeletedLocalData();
    const unsent = await this.contacts.unsentUuids();
    return unsent.length ? this.contacts.push(unsent[row % unsent.length]) : undefined;
  }

  private async interrupt(): Promise<void> {
    const place = this.meanwhile.findIndex(({ request }) => request === this.requests);
    this.requests++;
    if (place >= 0) await this.live(this.meanwhile.splice(place, 1)[0].action);
  }

  private async edit(row: number): Promise<void> {
    const rows = await this.contacts.findLocalP();
    if (!rows.length) return;
    const contact = rows[row % rows.length];
    contact.phone = `here ${++this.texts}`;
    await this.saved(contact);
  }

  private async create(): Promise<void> {
    await this.saved({ ...contactNamed('New'), phone: `here ${++this.texts}` });
  }

  private async saved(contact: object & { phone?: string | null }): Promise<void> {
    const { uuid, updated_at } = await this.contacts.upsertLocalP(contact);
    this.edits.set(uuid, { text: contact.phone!, at: updated_at! });
    // Not every screen queues a job: such edits leave with the next synchronisation.
    if (this.texts % 3) await this.send(uuid);
  }

  private async delete(row: number): Promise<void> {
    const rows = await this.contacts.findLocalP();
    if (!rows.length) return;
    const contact = rows[row % rows.length];
    await this.contacts.deleteP(contact);
    this.edits.delete(contact.uuid);
    const marked = await this.contacts.findOneLocalP({ uuid: contact.uuid });
    this.deletedHere.set(contact.uuid, marked?.updated_at ?? '');
  }

  private createThere(): void {
    this.backend.data.insert('contacts', { ...contactNamed('There'), phone: `there ${++this.texts}` });
  }

  private editThere(row: number): void {
    const rows = this.backend.data.rows('contacts');
    if (!rows.length) return;
    const { uuid } = rows[row % rows.length];
    const changed = this.backend.data.change('contacts', uuid, { phone: `there ${++this.texts}` });
    this.changedThere.set(uuid, String(changed.updated_at));
  }

  private deleteThere(row: number): void {
    const rows = this.backend.data.rows('contacts');
    if (!rows.length) return;
    const { uuid } = rows[row % rows.length];
    this.backend.data.remove('contacts', uuid);
    this.deletedThere.add(uuid);
  }

  /** The network is back and nobody types: what waits here must leave by itself. */
  private async settle(): Promise<Breach[]> {
    this.backend.faults.clear();
    this.meanwhile.length = 0;
    this.device.network.online = true;
    await this.live({ kind: 'restart' });
    await this.timers.advance(HALF_AN_HOUR);
    const waiting = await this.queue.getPendingJobsCount();
    await this.contacts.synchronizeP();
    await this.contacts.removeRemoteDeletedLocalData();
    const breaches = [...(await this.differences()), ...this.lostEdits(), ...this.lostDeletions()];
    return waiting ? [`${waiting} jobs still wait`, ...breaches] : breaches;
  }

  private async differences(): Promise<Breach[]> {
    const here = new Map((await this.contacts.findLocalP({})).map((row) => [row.uuid, row]));
    const there = new Map(this.backend.data.rows('contacts').map((row) => [row.uuid, row]));
    const breaches: Breach[] = [];
    for (const [uuid, row] of here) {
      const other = there.get(uuid);
      // Nobody here knows that the back end once had the row, so its refusal stands and the row stays.
      if (!row.id && this.deletedThere.has(uuid)) continue;
      if (row.needsSync()) breaches.push(`${uuid} still waits to be sent: ${row.phone}`);
      else if (!other) breaches.push(`${uuid} is only here: ${row.phone}`);
      else if (other['phone'] !== row.phone) breaches.push(`${uuid} is ${row.phone} here and ${other['phone']} there`);
    }
    for (const [uuid, row] of there) if (!here.has(uuid)) breaches.push(`${uuid} is only there: ${row['phone']}`);
    return breaches;
  }

  /** An edit may be missing only where the back end's row was later, or was deleted there. */
  private lostEdits(): Breach[] {
    return [...this.edits].flatMap(([uuid, { text, at }]) => {
      const row = this.backend.data.row('contacts', uuid);
      if (row?.['phone'] === text || this.deletedThere.has(uuid) || this.deletedHere.has(uuid)) return [];
      const later = this.changedThere.get(uuid);
      if (later && (later > at || String(row?.['phone']).startsWith('there'))) return [];
      return `the edit "${text}" of ${uuid} is lost: ${row?.['phone']}`;
    });
  }

  /** The same holds for what the user deleted. */
  private lostDeletions(): Breach[] {
    const there = new Set(this.backend.data.rows('contacts').map(({ uuid }) => uuid));
    return [...this.deletedHere].flatMap(([uuid, at]) => {
      const later = this.changedThere.get(uuid);
      return !there.has(uuid) || (later && later > at) ? [] : `${uuid} was deleted here and lives on there`;
    });
  }
}

const contactNamed = (name: string) => ({ first_name: name, last_name: 'Person', account_id: 1, language_id: 1 });
