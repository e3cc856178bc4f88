import type { LoggerService } from '../../core/logger.service';
import { blankSecrets } from '../../core/secrets';
import type { QueueJob } from '../../database/entities/system/queue-job';

export const LOG_SECTION = 'job-queue';

/** Gives the id of the entry, which error notices show. */
export function logJob(logger: LoggerService, job: QueueJob, message: string, error?: unknown): Promise<string> {
  const details = {
    section: LOG_SECTION,
    job_label: job.label,
    job_name: job.name,
    job: JSON.stringify(blankSecrets(job)),
    sync_id: job.sync_id,
  };
  if (error === undefined) return logger.debug(details, message);
  return logger.error({ ...details, error: JSON.stringify(blankSecrets(error)) }, message);
}
