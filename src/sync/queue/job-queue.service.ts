import { inject, Injectable } from '@angular/core';
import { Timers } from '../../core/timers';
import { UtilityService } from '../../core/utility.service';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { WriteLock } from '../../database/connection';
import { QueueJob, QueueJobPriority, QueueJobStatus } from '../../database/entities/system/queue-job';
import type { WhereRule } from '../../database/where-query';
import { NetworkState } from '../../platform/network-state';
import { AuthService } from '../../session/auth.service';
import { SyncSection } from '../sync-section';
import { GrowingPauses } from './growing-pauses';
import { LOG_SECTION, logJob } from './job-log';
import { JobQueueStateService } from './job-queue-state.service';
import { JobRunner } from './job-runner';
import { MAX_RETRIES, SINGLE_ENTITY_SYNC, jobRow, singleEntityJob, type NewJob, type QueuedEntity } from './new-job';
import { TaskQueue } from './task-queue';

const TWO_MINUTES = 120_000;
/** What the back end did not refuse must leave within minutes once its fault has ended. Only photos may take longer. */
const LONGEST_PAUSE = 10 * 60_000;
const HOOKS = 'process-app-hooks';
const STARTS_SOON = 'synchronization.message.info.syncWillStartASAP';
const RUNS = 'synchronization.message.info.syncIsRunningOnBackground';

const PENDING: WhereRule = {
  property: 'status',
  operator: 'not in',
  value: [QueueJobStatus.PROCESSED, QueueJobStatus.CANCELED],
};

const isSpent = ({ attempts, max_retries }: QueueJob) => attempts >= max_retries;

/**
 * Work for the back ends, done in the background while the device is online. Every job is a row until it is done, so
 * that it outlives the app; in memory there is only the order in which the rows come up.
 */
@Injectable({ providedIn: 'root' })
export class JobQueueService extends BaseLocalModelService<QueueJob> {
  private readonly auth = inject(AuthService);
  private readonly network = inject(NetworkState);
  private readonly queueState = inject(JobQueueStateService);
  private readonly runner = inject(JobRunner);
  private readonly timers = inject(Timers);
  private readonly utility = inject(UtilityService);

  readonly modelType = QueueJob;
  readonly tableAlias = 'queue_job';
  /** Tells of every job that ran out of tries. */
  readonly givenUp$ = this.runner.givenUp$;

  private readonly tasks = new TaskQueue({
    timers: this.timers,
    process: (uuid) => this.runner.run(uuid),
    ready: () => this.isOnline(),
    ended: () => this.showIdle(),
    retryDelay: TWO_MINUTES,
    readyDelay: TWO_MINUTES,
  });
  private readonly pauses = new GrowingPauses(this.timers, (uuid) =>
    this.decisions.run(() => this.restartGivenUpJobs(uuid)),
  );
  /** Those that ran out of tries and rest until the end of their pause. They wait as much as the others. */
  private readonly resting = new Set<string>();
  private started = false;
  private paused = false;
  /** What reads the rows and decides by them runs one at a time, or two would queue the same. */
  private readonly decisions = new WriteLock();

  constructor() {
    super();
    // They have nothing left to do, but would still be counted as waiting.
    this.runner.overtaken$.subscribe((jobs) => this.handOver(jobs));
    this.givenUp$.subscribe(({ job, mayWait }) => {
      if (job.payload_value.event !== SINGLE_ENTITY_SYNC) return;
      this.resting.add(job.uuid);
      this.pauses.failed(job.uuid, mayWait ? undefined : LONGEST_PAUSE);
    });
  }

  /** Takes up the stored jobs, once the database is open. */
  async boot(): Promise<void> {
    if (!this.databaseService.isConnected()) return;
    void this.logger.debug('Initializing Job Queue', { section: LOG_SECTION });
    await this.decisions.run(() => this.start());
  }

  /** Lets a running job come to its end. Holds as well for a queue that has not started yet. */
  pause(): void {
    if (this.paused) return;
    this.paused = true;
    this.tasks.pause();
    void this.logger.info('Job queue paused.', { section: LOG_SECTION });
  }

  resume(): void {
    if (this.paused) void this.logger.info('Job queue resumed.', { section: LOG_SECTION });
    this.paused = false;
    if (this.started) this.tasks.resume();
  }

  /** Stores a job and hands it to the queue. */
  async dispatch(job: NewJob): Promise<void> {
    await this.dispatchAll([job]);
  }

  /** Sends the changes of one record. `overrides` are laid over the job at every depth. */
  async dispatchSingleEntitySync(entity: QueuedEntity, overrides: Partial<NewJob> = {}): Promise<void> {
    await this.dispatch(singleEntityJob(entity, overrides));
  }

  /** The same for several, all or none: one by one they would wait for the jobs that run already. */
  async dispatchSingleEntitySyncBatch(entities: QueuedEntity[], overrides: Partial<NewJob> = {}): Promise<void> {
    await this.dispatchAll(entities.map((entity) => singleEntityJob(entity, overrides)));
  }

  /** Whether a job waits or runs whose name contains this. */
  async isOnQueue(name: string): Promise<boolean> {
    const rules = [PENDING, { property: 'name', operator: 'like', value: `%${name}%` }];
    return (await this.countWhereP({ condition: 'AND', rules })) > 0;
  }

  getPendingJobs(): Promise<QueueJob[]> {
    // Jobs of the same second keep the order in which they were stored.
    const orderBy = { sort: 'priority, created_at, rowid' };
    return this.findLocalWhereP({ condition: 'AND', rules: [PENDING], orderBy });
  }

  getPendingJobsCount(): Promise<number> {
    return this.countWhereP({ condition: 'AND', rules: [PENDING] });
  }

  /**
   * Queues a first or full synchronisation, unless one waits already. A user who asks for it while nothing runs, with
   * `restartIfIdle`, gets the waiting jobs started at once.
   */
  createSyncJob(type: string = SyncSection.FULL, restartIfIdle = false): Promise<void> {
    return this.decisions.run(async () => {
      if ((await this.isOnQueue(SyncSection.FULL)) || (await this.isOnQueue(SyncSection.FIRST))) {
        if (restartIfIdle && !this.queueState.state.jobLabel) await this.start();
        return;
      }
      await this.tellThatSyncStarts();
      const event = type === SyncSection.FIRST ? 'firstSync' : 'fullSync';
      const finishMessage = { ends: [STARTS_SOON, RUNS] };
      await this.dispatch({ name: type, event, priority: QueueJobPriority.HIGH, eventParams: {}, finishMessage });
    });
  }

  /**
   * Starts the synchronisations of single records again that ran out of tries, without waiting for the end of their
   * pauses. For the boot, for the return of the network and after each full synchronisation. The user has been told of
   * their failure and hears no more of them. Those with tries left do not wait either: what they would send may have
   * left otherwise, and would still be counted as waiting.
   */
  retryGivenUpJobs(): Promise<void> {
    this.tasks.hurry();
    return this.decisions.run(() => this.restartGivenUpJobs());
  }

  /** Also starts a running queue anew: what it knows already is not doubled, and what waits for its next try is due. */
  private async start(): Promise<void> {
    const pending = await this.getPendingJobs();
    const jobs = pending.filter((job) => !isSpent(job));
    const spent = pending.filter(isSpent);
    for (const job of spent) job.status = QueueJobStatus.CANCELED;
    await this.getRepository().save(spent);
    const details = { section: LOG_SECTION, jobsToProcess: jobs.length };
    void this.logger.debug(details, 'Jobs to be processed. Inserting them into The Job Queue.');
    this.handOver(jobs);
    await this.restartGivenUpJobs();
    const hooksWait = jobs.some(({ name }) => name.startsWith(HOOKS));
    if (!hooksWait) await this.dispatch({ name: HOOKS, event: 'processAppHooks' });
    this.started = true;
    if (!this.paused) this.tasks.resume();
  }

  /** With `uuid` only this job, with those that ask for the same. */
  private async restartGivenUpJobs(uuid?: string): Promise<void> {
    const canceled = await this.findLocalP({ status: QueueJobStatus.CANCELED });
    const asked = canceled.find((job) => job.uuid === uuid)?.payload;
    const givenUp = canceled.filter(
      (job) => job.payload_value.event === SINGLE_ENTITY_SYNC && (!uuid || job.payload === asked),
    );
    if (!givenUp.length) return;
    for (const { uuid } of givenUp) this.resting.delete(uuid);
    // Those that ask for the same become one, or a record that keeps failing would gather more and more of them.
    const jobs = new Map(givenUp.map((job) => [job.payload, job]));
    const doubles = givenUp.filter((job) => jobs.get(job.payload) !== job);
    await this.getRepository().remove(doubles.map(({ uuid }) => uuid));
    const fresh = { status: QueueJobStatus.NEW, attempts: 0, max_retries: MAX_RETRIES, finish_message: null };
    this.handOver(await this.getRepository().save([...jobs.values()].map((job) => Object.assign(job, fresh))));
  }

  private async dispatchAll(newJobs: NewJob[]): Promise<void> {
    if (!newJobs.length) return;
    const jobs = await this.getRepository().save(newJobs.map(jobRow));
    for (const job of jobs) void logJob(this.logger, job, 'Created new job');
    this.handOver(jobs);
    await this.queueState.keepLatestJob(jobs[jobs.length - 1]);
  }

  private handOver(jobs: QueueJob[]): void {
    for (const { uuid, priority, attempts } of jobs) {
      this.resting.delete(uuid);
      this.tasks.push(uuid, priority, attempts);
    }
    this.queueState.setQueueState({ pendingJobsCount: this.waiting });
  }

  private get waiting(): number {
    return this.tasks.size + this.resting.size;
  }

  private showIdle(): void {
    const idle = { isJobRunning: false, jobLabel: '', jobRecord: null };
    this.queueState.setQueueState({ ...idle, pendingJobsCount: this.waiting });
  }

  private isOnline(): boolean {
    if (this.network.online) return true;
    const message = "Job wasn't accepted because the device has no internet connection.";
    void this.logger.debug({ section: LOG_SECTION }, message);
    return false;
  }

  private async tellThatSyncStarts(): Promise<void> {
    if (!this.network.online || (await this.getPendingJobsCount())) {
      this.utility.presentI18nToast({ key: STARTS_SOON });
      return;
    }
    const hideKey = `${this.auth.loggedUser()?.username}.hidetoast`;
    if (await this.storage.get(hideKey)) return;
    this.utility.presentI18nToast({
      key: RUNS,
      buttons: [{ label: 'buttons.hideToast', onClickFunction: () => this.storage.set(hideKey, true) }],
    });
  }
}
