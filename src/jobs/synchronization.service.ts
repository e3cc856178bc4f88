import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { DateTimeHelper } from '../core/date-time-helper';
import { environment } from '../core/environment';
import { EventsService } from '../core/events.service';
import { LoggerService } from '../core/logger.service';
import { SettingsService } from '../core/settings.service';
import { write } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import type { User } from '../database/entities/users/user';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthService } from '../session/auth.service';
import { Permission } from '../session/permission';
import { keysOfUser } from '../session/user-keys';
import { MODEL_SERVICES, ModelServices, type ModelService, type ServiceName } from '../services/model-services';
import { hiding } from '../sync/hidden-rows';
import { isOfParts } from '../sync/part-failures';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { isUpload } from '../sync/remote-api.service';
import { SyncSection } from '../sync/sync-section';
import { ModelAccessCheckService } from './model-access-check.service';
import type { Leaving } from './saved-records.service';
import { fullSteps } from './step-lists/editions';
import { SPECIFICATION_STEPS } from './step-lists/quorvane';
import { StepRunner, type Operation } from './step-runner';
import { SyncUserService, type SyncUser } from './sync-user.service';
import { UnsentRowsService } from './unsent-rows.service';

/** A user, as far as his stored dates are concerned. */
type Username = { username: string } | null | undefined;

export interface SyncModalOptions {
  syncType?: string;
  /** Shows the progress in a window. */
  uiFeedback?: boolean;
  /** The synchronisation runs already and only has to be shown. */
  isResume?: boolean;
}

const latestSyncDateKey = (username: string) => `${username}.synchronization.latestSyncDate`;
const scopeKey = (username: string) => `${username}.synchronization.scope`;
/** Whose records a user gets: those of his country, and as an approver the accounts of every owner. */
const scopeOf = (user: User) =>
  user.country_id && user.getPermissions().length
    ? `${user.country_id}${user.hasPermissions([Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP]) ? ' approver' : ''}`
    : undefined;
/** The paint catalogue counts in unix seconds. */
const CATALOGUE = 'product-catalog';
/** Their tables are not emptied, and the catalogue is large. */
const KEPT_BY_FIRST_SYNC = [CATALOGUE, 'std_list_item'];
/** What is offered in one country only. */
const OF_COUNTRY = [
  ...['campaigns', 'pricelists', 'pricing_rules', 'product_colors', 'product_filters', 'products'],
  ...['projects', 'surveys', 'users'],
];

/** Runs synchronisations and keeps the dates that decide when the next one is due and where it begins. */
@Injectable({ providedIn: 'root' })
export class SynchronizationService {
  private readonly accessCheck = inject(ModelAccessCheckService);
  private readonly auth = inject(AuthService);
  private readonly database = inject(DatabaseService);
  private readonly events = inject(EventsService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly logger = inject(LoggerService);
  private readonly runner = inject(StepRunner);
  private readonly services = inject(ModelServices);
  private readonly settings = inject(SettingsService);
  private readonly storage = inject(KeyValueStore);
  private readonly syncUser = inject(SyncUserService);
  private readonly unsentRows = inject(UnsentRowsService);
  private readonly modalRequests = new Subject<void>();

  /** Somebody asked to see the progress. */
  readonly modalRequests$ = this.modalRequests.asObservable();

  /** The full synchronisation: every table that the user works with, each from where it was read last. */
  async synchronizeP(): Promise<void> {
    const stored = await this.syncUser.current();
    const latest = await this.getLatestSyncDateP(stored.user);
    void this.logger.debug('Latest sync date', { section: SyncSection.FULL, latest_sync_date: latest });
    const renewed = latest ? await this.syncUser.renewed() : stored;
    if (latest) await this.followMove(stored.user, renewed.user);
    const steps = this.initializeSynchronization(renewed, latest);
    const left = await this.executeSyncSteps(steps, SyncSection.FULL).catch((error: unknown) => {
      // Photos alone are no reason to run everything again. They get jobs of their own, which may wait longer.
      if (!isOfParts(error) || !isUpload(error)) throw error;
      return 'at once' as const;
    });
    await this.setLatestSyncDate(renewed.user);
    await this.sendWhatWasLeft(left ?? undefined);
  }

  /**
   * Where other records belong to the user than before, everything is read from the beginning: they may be older than the
   * last read. What another country offers only keeps its names; with his customers he goes on working meanwhile.
   */
  private async followMove(before: User, now: User): Promise<void> {
    // An answer that leaves it out says nothing of a move.
    if (!scopeOf(now)) return;
    const key = scopeKey(now.username);
    const readFor = (await this.storage.get<string>(key)) ?? scopeOf(before);
    if (!readFor || readFor === scopeOf(now)) return this.storage.set(key, scopeOf(now));
    await this.forgetModelDates(now);
    if (parseInt(readFor) !== Number(now.country_id)) {
      await write(this.database, OF_COUNTRY.map((table) => hiding(table, [], '?2 IS NOT NULL'))); // prettier-ignore
    }
    await this.storage.set(key, scopeOf(now));
  }

  /** Everything that belongs to specifications, from the beginning. */
  async synchronizeSpecifications(): Promise<void> {
    const { user } = await this.syncUser.current();
    await this.executeSyncSteps(this.runner.operations(SPECIFICATION_STEPS), SyncSection.SPECIFICATIONS);
    await this.storage.set(`${user.username}.specSynchronization.date`, DateTimeHelper.utcSqlDateTimeString());
  }

  /** Fails when the synchronisation does, so that its job is tried again. */
  async openSyncModal({ syncType = SyncSection.FULL, uiFeedback, isResume }: SyncModalOptions = {}): Promise<void> {
    if (uiFeedback) this.modalRequests.next();
    if (isResume) return;
    if (syncType === SyncSection.FULL) await this.synchronizeP();
    if (syncType === SyncSection.SPECIFICATIONS) await this.synchronizeSpecifications();
  }

  /** When the last complete synchronisation ended, as UTC text; nothing before the first one. */
  async getLatestSyncDateP(user: Username = this.auth.loggedUser()): Promise<string | null> {
    return user ? this.storage.get<string>(latestSyncDateKey(user.username)) : null;
  }

  async setLatestSyncDate(user: User | null | undefined = this.auth.loggedUser()): Promise<void> {
    if (!user) return;
    const now = DateTimeHelper.utcSqlDateTimeString();
    await this.storage.set(latestSyncDateKey(user.username), now);
    if (scopeOf(user)) await this.storage.set(scopeKey(user.username), scopeOf(user));
    this.settings.updateUtcLatestSyncDate(now);
  }

  /**
   * For a database that begins empty. Dates can outlive it, when the browser cleared the files or the app ended in the
   * middle of a reset; with them only later changes would ever be read.
   */
  async forgetDates({ username }: { username: string }): Promise<void> {
    const keys = keysOfUser(await this.storage.keys(), username, await this.database.userNames());
    for (const key of keys) if (key.startsWith(`${username}.synchronization.`)) await this.storage.remove(key);
    this.settings.updateUtcLatestSyncDate(null);
  }

  /**
   * For a first synchronisation, which empties the tables. With the dates of one that broke it would not fill all of them
   * again.
   */
  async forgetModelDates({ username }: { username: string }): Promise<void> {
    for (const { key, model } of await this.dateKeys(username)) {
      if (!KEPT_BY_FIRST_SYNC.includes(model)) await this.storage.remove(key);
    }
  }

  /** For the return of the network: what was given up meanwhile starts again, the first synchronisation included. */
  async resumeAfterReconnecting(): Promise<void> {
    if (!this.database.isConnected()) return;
    this.jobQueue.resume();
    if (!(await this.getLatestSyncDateP())) await this.jobQueue.createSyncJob(SyncSection.FIRST);
    await this.sendWhatWasLeft();
  }

  /** No edit may stay here because its job was given up, or because the app ended before there was one. */
  async sendWhatWasLeft(leaves?: Leaving): Promise<void> {
    await this.jobQueue.retryGivenUpJobs();
    await this.unsentRows.queueMissingJobs(leaves);
  }

  /** Columns that an upgrade has added are empty in the rows that are here, until they are read again: now. */
  async fillNewColumns({ username }: { username: string }): Promise<void> {
    const key = `${username}.synchronization.newestColumn`;
    const added = await this.database.rows({
      sql: 'SELECT table_name, max(added_at) FROM added_columns WHERE added_at > ? GROUP BY table_name ORDER BY 2 DESC',
      values: [(await this.storage.get<string>(key)) ?? ''],
    });
    if (!added.length) return;
    const [[, newest]] = added;
    await this.resetLatestSyncDates(await this.modelsOf(added.map(([table]) => table as string)));
    // Ahead of all edits that wait. Who has never synchronised reads everything anyway.
    if (await this.getLatestSyncDateP({ username })) await this.jobQueue.createSyncJob();
    await this.storage.set(key, newest);
  }

  /** Which models fill these tables; nothing where one of them comes by a way of its own. */
  private async modelsOf(tables: string[]): Promise<string[] | undefined> {
    const names = Object.keys(MODEL_SERVICES) as ServiceName[];
    const services = await Promise.all(names.map((name) => this.services.find(name)));
    const filled = await Promise.all(
      services.map(async (service) => ({
        model: service.modelStorageKey,
        tables: (await (service as ModelService).filledTables?.()) ?? [],
      })),
    );
    if (!tables.every((table) => filled.some((each) => each.tables.includes(table)))) return undefined;
    return filled.filter((each) => each.tables.some((table) => tables.includes(table))).map(({ model }) => model);
  }

  /** Lets the next synchronisation read every table from the beginning, or only those of some models. */
  async resetLatestSyncDates(models?: string[]): Promise<void> {
    const username = this.auth.loggedUser()?.username;
    if (!username) return;
    const { initialDate } = environment.synchronization;
    for (const { key, model } of await this.dateKeys(username)) {
      if (models?.includes(model) === false) continue;
      await this.storage.set(key, model === CATALOGUE ? DateTimeHelper.toInstant(initialDate) / 1000 : initialDate);
    }
  }

  /** The keys that hold from when on the rows of a model are unread, each with its model. */
  private async dateKeys(username: string): Promise<{ key: string; model: string }[]> {
    const keys = keysOfUser(await this.storage.keys(), username, await this.database.userNames());
    const prefix = `${username}.synchronization.`;
    return keys.flatMap((key) => {
      const model = key.startsWith(prefix) && /^(.+)\.(date|quick_sync_date)$/.exec(key.slice(prefix.length))?.[1];
      return model ? { key, model } : [];
    });
  }

  private initializeSynchronization({ user, edition }: SyncUser, latestSyncDate: string | null): Operation[] {
    return [
      () => this.accessCheck.checkForRemoteModelsAccess(user.username, latestSyncDate),
      ...this.runner.operations(['StandardListService one-way', ...fullSteps(user, edition)]),
    ];
  }

  private async executeSyncSteps(steps: Operation[], section: SyncSection): Promise<void> {
    await this.runner.run(steps, section);
    this.events.publish('view:update', { sync_type: SyncSection.FULL });
  }
}
