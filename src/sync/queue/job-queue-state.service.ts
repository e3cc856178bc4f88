import { inject, Injectable } from '@angular/core';
import { filter, switchMap } from 'rxjs';
import { LoggerService } from '../../core/logger.service';
import { blankSecrets } from '../../core/secrets';
import { StateStore } from '../../core/state-store';
import { QueueJob } from '../../database/entities/system/queue-job';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthService } from '../../session/auth.service';
import { SYNC_EVENTS } from './new-job';

/** A job as it was last seen, with the plain data of the failure that ended its last try. */
export type ExecutedJob = QueueJob & { error?: unknown };

export interface JobQueueState {
  /**
   * Whether everything that waited at the start of the app has its job. Before that an empty queue does not mean that
   * all is sent.
   */
  isStarted: boolean;
  /** The job that failed last, until another one is queued. A synchronisation stays until it succeeds, or the next one. */
  latestExecutedJob: ExecutedJob | null;
  isJobRunning: boolean;
  pendingJobsCount: number;
  /** Set for an instant with the report that a job has generated. */
  reportGenerated: unknown;
  /** Which job runs; empty while none does. */
  jobLabel: string;
  /** The uuid of the record that the running job is about, if it is about one. */
  jobRecord: string | null;
}

const isSync = (job: QueueJob) => SYNC_EVENTS.includes(job.payload_value.event ?? '');

const latestJobKey = (username: string) => `${username}.latest.job.tmp`;

/** What toolbar and screens see of the job queue. */
@Injectable({ providedIn: 'root' })
export class JobQueueStateService extends StateStore<JobQueueState> {
  private readonly auth = inject(AuthService);
  private readonly logger = inject(LoggerService);
  private readonly storage = inject(KeyValueStore);

  readonly latestExecutedJob$ = this.select((state) => state.latestExecutedJob);
  readonly isJobRunning$ = this.select((state) => state.isJobRunning);
  readonly pendingJobsCount$ = this.select((state) => state.pendingJobsCount);
  readonly reportGenerated$ = this.select((state) => state.reportGenerated);
  readonly jobLabel$ = this.select((state) => state.jobLabel);

  constructor() {
    super({
      isStarted: false,
      latestExecutedJob: null,
      isJobRunning: false,
      pendingJobsCount: 0,
      reportGenerated: null,
      jobLabel: '',
      jobRecord: null,
    });
    this.auth.authenticatedUser$
      .pipe(
        filter((user) => !!user?.username),
        switchMap((user) => this.storage.get<object>(latestJobKey(user!.username)).catch(() => null)),
      )
      .subscribe((job) => this.setState({ latestExecutedJob: job && new QueueJob(job) }));
  }

  setQueueState(state: Partial<JobQueueState>): void {
    this.setState(state);
  }

  /** Whether the last synchronisation was given up: then no change may wait for the next one. */
  get isSyncGivenUp(): boolean {
    const { latestExecutedJob: job } = this.state;
    return this.hasSyncFailed && job!.attempts >= job!.max_retries;
  }

  private get hasSyncFailed(): boolean {
    const { latestExecutedJob: job } = this.state;
    return !!job?.error && isSync(job);
  }

  /** The job queued or failed last is kept for the next start, where the toolbar still tells of a failure. */
  async keepLatestJob(job: QueueJob, error?: unknown): Promise<void> {
    // The outcome of another job must not hide that the last synchronisation failed.
    if (this.hasSyncFailed && !isSync(job)) return;
    const username = this.auth.loggedUser()?.username;
    const record = blankSecrets(error === undefined ? job : { ...job, error }) as object;
    this.setState({ latestExecutedJob: error === undefined ? null : new QueueJob(record) });
    if (!username) return;
    await this.storage.set(latestJobKey(username), record).catch((failure: unknown) => {
      void this.logger.warn('The latest job was not kept.', { section: 'job-queue', error: failure });
    });
  }
}
