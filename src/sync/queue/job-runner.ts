import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { DateTimeHelper } from '../../core/date-time-helper';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import { DatabaseService } from '../../database/database.service';
import { QueueJob, QueueJobStatus } from '../../database/entities/system/queue-job';
import { LocalTable } from '../../database/local-table';
import { isConnectionLost, isLoginOver, isRefusal, isUpload } from '../remote-api.service';
import { JobHandlers } from './job-handlers';
import { LOG_SECTION, logJob } from './job-log';
import { JobQueueStateService } from './job-queue-state.service';
import { REPORT_JOB, SINGLE_ENTITY_SYNC } from './new-job';

const HAS_FAILED: string[] = [QueueJobStatus.FAIL, QueueJobStatus.CANCELED];
/** The most tries that a job gets, however often the connection was lost. */
const LIFE_TIME_MAX_RETRIES = 6;

export interface GivenUpJob {
  job: QueueJob;
  /** Nobody refused the work: it did not get through. */
  connectionLost: boolean;
  /**
   * Nothing is gained by trying again soon: the back end refused a row, or failed at a photo, which costs most. What was
   * not found may be there again in a moment.
   */
  mayWait: boolean;
  logId: string;
}

/** Runs one stored job and writes down what came of it. */
@Injectable({ providedIn: 'root' })
export class JobRunner {
  private readonly handlers = inject(JobHandlers);
  private readonly logger = inject(LoggerService);
  private readonly queueState = inject(JobQueueStateService);
  private readonly utility = inject(UtilityService);
  private readonly jobs = new LocalTable(inject(DatabaseService), QueueJob, 'queue_job');
  private readonly givenUp = new Subject<GivenUpJob>();
  private readonly overtaken = new Subject<QueueJob[]>();

  readonly givenUp$ = this.givenUp.asObservable();
  /** Tells of jobs that wait for another try, when another one has sent the same record. */
  readonly overtaken$ = this.overtaken.asObservable();

  /** Resolves to whether the job is over. If not, it has to run again. Never rejects. */
  async run(uuid: string): Promise<boolean> {
    try {
      const job = await this.jobs.findOne({ uuid });
      return !job || (await this.perform(job));
    } catch (error) {
      // The database failed, not the job. To run it twice does no harm, to lose it would.
      void this.logger.error('The state of a job could not be stored.', { section: LOG_SECTION, uuid, error });
      return false;
    }
  }

  private async perform(job: QueueJob): Promise<boolean> {
    void logJob(this.logger, job, 'Processing job');
    job.started_at = DateTimeHelper.utcSqlDateTimeString();
    job.status = QueueJobStatus.PROCESSING;
    await this.jobs.save([job]);
    const record = job.payload_value.eventParams?.['uuid'];
    const jobRecord = typeof record === 'string' ? record : null;
    this.queueState.setQueueState({ isJobRunning: true, jobLabel: job.label, jobRecord });
    // Also where the handler takes the job's other messages away.
    const ends = job.finish_message_value?.ends ?? [];
    return this.handlers
      .run(job)
      .finally(() => this.utility.endNotices(ends))
      .finally(() => this.forgetWithdrawn(job))
      .then(
        () => this.succeeded(job),
        (error: unknown) => this.failed(job, error),
      );
  }

  /** What `withdrawSuccess` has taken from the row while the job ran must not come back with it. */
  private async forgetWithdrawn(job: QueueJob): Promise<void> {
    const { success, ...others } = job.finish_message_value ?? {};
    if (!success || (await this.jobs.findOne({ uuid: job.uuid }))?.finish_message_value?.success) return;
    job.finish_message = JSON.stringify(others);
  }

  private async succeeded(job: QueueJob): Promise<boolean> {
    await this.jobs.remove([job.uuid]);
    if (job.payload_value.event === SINGLE_ENTITY_SYNC) {
      const alike = await this.jobs.find({ payload: job.payload });
      this.overtaken.next(alike.filter(({ status }) => HAS_FAILED.includes(status)));
    }
    void logJob(this.logger, job, 'Job processing completed.');
    const key = job.finish_message_value?.success;
    this.utility.endNotices([job.payload ?? job.name]);
    if (key) this.utility.presentI18nToast({ key });
    // Its earlier failure is made good.
    if (this.queueState.state.latestExecutedJob?.uuid === job.uuid) await this.queueState.keepLatestJob(job);
    return true;
  }

  private async failed(job: QueueJob, error: unknown = new Error('The job gave no reason.')): Promise<boolean> {
    const connectionLost = isConnectionLost(error);
    job.failed_at = DateTimeHelper.utcSqlDateTimeString();
    job.attempts += 1;
    // A lost connection takes none of the job's tries, but no job goes on for ever.
    const tries = job.name.includes(REPORT_JOB) ? 1 : LIFE_TIME_MAX_RETRIES;
    job.max_retries = Math.min(job.max_retries + (connectionLost ? 1 : 0), tries);
    const isGivenUp = job.attempts >= job.max_retries;
    job.status = isGivenUp ? QueueJobStatus.CANCELED : QueueJobStatus.FAIL;
    if (isGivenUp && job.payload_value.event !== SINGLE_ENTITY_SYNC) await this.jobs.remove([job.uuid]);
    else await this.jobs.save([job]);

    const logId = await this.logFailure(job, error, connectionLost);
    const { error: key, params } = job.finish_message_value ?? {};
    if (key && isLoginOver(error)) {
      const loginOver = 'synchronization.message.error.loginOver';
      this.utility.presentI18nToast({ key: loginOver, color: 'danger', duration: 10_000 });
    } else if (key && (isGivenUp || !connectionLost)) {
      // The notice goes when a later job for the same record succeeds, and is replaced when that fails as well.
      const options = { logId, syncId: job.sync_id, params, place: job.payload ?? job.name };
      void this.utility.presentErrorToast({ key, options });
    }
    await this.queueState.keepLatestJob(job, error);
    const mayWait = (isRefusal(error) && error.status !== 404) || isUpload(error);
    if (isGivenUp) this.givenUp.next({ job, connectionLost, mayWait, logId });
    return isGivenUp;
  }

  private logFailure(job: QueueJob, error: unknown, connectionLost: boolean): Promise<string> {
    const log = (message: string) => logJob(this.logger, job, message, error);
    if (job.status === QueueJobStatus.CANCELED) {
      void log(
        job.name.includes(REPORT_JOB)
          ? 'Specification Report Export Job. Will not try to process again. Job canceled.'
          : 'Job reached its quota of tries. Job canceled.',
      );
      return log('Job exceeded max tries.');
    }
    return log(connectionLost ? 'Job processing ran into recoverable error. Retrying soon.' : 'Job processing failed.');
  }
}
