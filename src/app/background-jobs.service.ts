import { inject, Injectable, InjectionToken, Injector } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { filter, skip, take } from 'rxjs';
import { AppStateService } from '../core/app-state.service';
import { DateTimeHelper } from '../core/date-time-helper';
import { LoggerService } from '../core/logger.service';
import { Timers } from '../core/timers';
import { DatabaseService } from '../database/database.service';
import type { User } from '../database/entities/users/user';
import { DeleteObjectsService } from '../jobs/delete-objects.service';
import { registerJobHandlers } from '../jobs/register-job-handlers';
import { SynchronizationService } from '../jobs/synchronization.service';
import { KeyValueStore } from '../platform/key-value-store';
import { NetworkState } from '../platform/network-state';
import { ApprovalNews } from '../services/approvals/approval-news.service';
import { GrowingPauses } from '../sync/queue/growing-pauses';
import { JobHandlers } from '../sync/queue/job-handlers';
import { JobQueueStateService } from '../sync/queue/job-queue-state.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { REPORT_JOB, SYNC_EVENTS, type QueuedEntity } from '../sync/queue/new-job';
import { SyncSection } from '../sync/sync-section';
import { INTERVAL_JOBS, type IntervalJob, type IntervalJobSources } from './interval-jobs';
import { MenuStateService } from './menu-state.service';
import { SyncModalService } from './sync-modal.service';

/** Repairs the local visits of approved plans and gives those that it changed. */
export const REPAIR_DRAFT_VISITS = new InjectionToken<() => Promise<QueuedEntity[]>>('REPAIR_DRAFT_VISITS', {
  providedIn: 'root',
  factory: () => {
    const injector = inject(Injector);
    return async () => {
      const { VisitRepairs } = await import('../services/visits/visit-repairs.service');
      const visits = await injector.get(VisitRepairs).updateIncorrectDraftVisitsStatus();
      return visits.map(({ uuid }) => ({ table: 'visits', uuid }));
    };
  },
});
const REPAIR_PERIOD = 120_000;
const NEXT_START = 60_000;

const HOURS_UNTIL_FULL_SYNC = 8;
/** How often an app that stays open looks whether the next one is due. */
const SYNC_PERIOD = 10 * 60_000;
const SYNC = 'synchronisation';

/** What goes on behind the screens once the user's database is open: the job queue and the timers that feed it. */
@Injectable({ providedIn: 'root' })
export class BackgroundJobsService {
  private readonly appState = inject(AppStateService);
  private readonly approvalNews = inject(ApprovalNews);
  private readonly databaseService = inject(DatabaseService);
  private readonly handlers = inject(JobHandlers);
  private readonly injector = inject(Injector);
  private readonly jobQueue = inject(JobQueueService);
  private readonly logger = inject(LoggerService);
  private readonly menuState = inject(MenuStateService);
  private readonly network = inject(NetworkState);
  private readonly queueState = inject(JobQueueStateService);
  private readonly repairDraftVisits = inject(REPAIR_DRAFT_VISITS);
  private readonly router = inject(Router);
  private readonly storage = inject(KeyValueStore);
  private readonly synchronization = inject(SynchronizationService);
  private readonly timers = inject(Timers);
  private pauses!: GrowingPauses;

  constructor() {
    registerJobHandlers(this.injector);
    // Created here, so that it ends a failing check for deleted objects on every screen.
    inject(DeleteObjectsService);
    const syncModal = inject(SyncModalService);
    this.synchronization.modalRequests$.subscribe(() => syncModal.openSyncModal());
    this.tellOfReports();
  }

  async start(user: User): Promise<void> {
    this.startTimers(user);
    this.keepSynchronized(user);
    this.followConnection();
    // Before the queue starts, whose jobs bring the rejections.
    await this.approvalNews.follow().catch((error: unknown) => {
      void this.logger.error('Rejections are not followed.', { section: 'app-init', error });
    });
    await this.startQueue(user);
  }

  /** Nothing leaves the device before this succeeds. It fails where there is no room for another job. */
  private async startQueue(user: User): Promise<void> {
    try {
      if (this.databaseService.isNew) await this.synchronization.forgetDates(user);
      await this.synchronization.fillNewColumns(user);
      await this.requestSynchronization(user);
      await this.jobQueue.boot();
    } catch (error) {
      void this.logger.error('The job queue could not start.', { section: 'app-init', error });
      this.timers.after(NEXT_START, () => this.startQueue(user));
      return;
    }
    // The app may have ended between an edit and the job that sends it.
    await this.synchronization.sendWhatWasLeft().finally(() => this.queueState.setQueueState({ isStarted: true }));
  }

  /** Queues a synchronisation if one is due. At the start of the app the queue takes it up as soon as it runs. */
  private async requestSynchronization(user: User): Promise<void> {
    const latest = await this.synchronization.getLatestSyncDateP(user);
    void this.logger.debug('Latest sync date', { section: 'app-init', latest_sync_date: latest });
    const hours = latest ? DateTimeHelper.hoursDifferenceFromNow({ utcDateTimeString: latest }) : 0;
    if (!latest) {
      await this.jobQueue.createSyncJob('first-sync');
    } else if (hours >= HOURS_UNTIL_FULL_SYNC || hours < 0 || this.queueState.isSyncGivenUp) {
      // A date in the future comes from a clock that was wrong, and could keep the next one away for years.
      void this.logger.debug('Auto Sync started', { section: 'auto-sync' });
      await this.jobQueue.createSyncJob();
    } else {
      this.pauses.succeeded(SYNC);
    }
  }

  /** Synchronises an app that stays open, too. After one that was given up the pauses grow. */
  private keepSynchronized(user: User): void {
    this.pauses = new GrowingPauses(this.timers, () => this.requestSynchronization(user));
    this.jobQueue.givenUp$.subscribe(({ job }) => {
      if (!SYNC_EVENTS.includes(job.payload_value.event ?? '')) return;
      this.pauses.failed(SYNC);
      // The records that it would have sent get jobs of their own.
      void this.synchronization.sendWhatWasLeft().catch((error: unknown) => {
        void this.logger.error('Not all jobs started again.', { section: 'job-queue', error });
      });
    });
    this.every(SYNC_PERIOD, async () => {
      // After a failure the growing pauses say when the next one starts.
      if (this.pauses.isWaiting(SYNC) || (await this.jobQueue.isOnQueue(SyncSection.FULL))) return;
      await this.requestSynchronization(user);
    });
  }

  private startTimers(user: User): void {
    const sources: IntervalJobSources = { databaseService: this.databaseService, storage: this.storage, user };
    for (const job of INTERVAL_JOBS) this.every(job.period, () => this.queueIfNeeded(job, sources));
    this.every(REPAIR_PERIOD, async () => {
      const visits = await this.repairDraftVisits();
      if (visits.length) await this.jobQueue.dispatchSingleEntitySyncBatch(visits);
    });
  }

  private async queueIfNeeded(job: IntervalJob, sources: IntervalJobSources): Promise<void> {
    const { name, event, maxRetries } = job;
    if (!this.handlers.has(event) || (job.onlyOnline && !this.network.online)) return;
    const eventParams = await job.find(sources);
    if (!eventParams || (await this.jobQueue.isOnQueue(name))) return;
    await this.jobQueue.dispatch({ name, event, eventParams, maxRetries });
  }

  /** Runs the work once in each period, but never twice at a time. After a failure the next run comes as usual. */
  private every(period: number, work: () => Promise<void>): void {
    let isRunning = false;
    this.timers.every(period, async () => {
      if (isRunning) return;
      isRunning = true;
      await work().catch(() => undefined);
      isRunning = false;
    });
  }

  /** Loads the notices about reports with the first such job: every screen shows them, also after a restart. */
  private tellOfReports(): void {
    const reportJob$ = this.queueState.jobLabel$.pipe(filter((label) => label === REPORT_JOB));
    reportJob$.pipe(take(1)).subscribe(async () => {
      const { ReportNotices } = await import('../pages/specifications/reports/report-notices.service');
      this.injector.get(ReportNotices);
    });
  }

  private followConnection(): void {
    if (!this.appState.state.hasInternetConnection) this.jobQueue.pause();
    this.appState.hasInternetConnection$.pipe(skip(1)).subscribe((isOnline) => {
      if (!isOnline) this.jobQueue.pause();
      else
        void this.synchronization.resumeAfterReconnecting().catch((error: unknown) => {
          void this.logger.error('Not all jobs started again.', { section: 'job-queue', error });
        });
    });
    this.router.events.pipe(filter((event) => event instanceof NavigationEnd)).subscribe(() => {
      if (this.queueState.state.pendingJobsCount > 0 && this.network.online) this.jobQueue.resume();
    });
    // A job may have changed the records that the menu counts.
    this.queueState.jobLabel$.pipe(filter((label) => !label)).subscribe(() => {
      void this.menuState.loadCustomCheckValues();
      void this.menuState.getBadgeCount();
    });
  }
}
