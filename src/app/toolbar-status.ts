/**
 * Derives from plain values what the toolbar shows: the sync icon from the state of the job queue,
 * and the hidden buttons from the current URL. Neither function keeps any state. At most one of
 * the three icon flags is true, and none while a job runs.
 */
export interface LatestJob {
  attempts: number;
  max_retries: number;
  error?: unknown;
}

export interface QueueStatus<Job extends LatestJob = LatestJob> {
  isStarted: boolean;
  pendingJobsCount: number;
  isJobRunning: boolean;
  latestExecutedJob: Job | null;
}

export interface ToolbarSyncStatus<Job extends LatestJob = LatestJob> extends QueueStatus<Job> {
  showRedErrorIcon: boolean;
  showYellowErrorIcon: boolean;
  showOkIcon: boolean;
}

/** Red: the failed job is not tried again. Yellow: it still waits. */
export function toolbarSyncStatus<Job extends LatestJob>(queue: QueueStatus<Job>): ToolbarSyncStatus<Job> {
  const { isStarted, pendingJobsCount, isJobRunning, latestExecutedJob: job } = queue;
  const failed = !isJobRunning && !!job?.error;
  const triesLeft = !!job && job.attempts < job.max_retries;
  const showRedErrorIcon = failed && !triesLeft;
  // Tries left are not enough: with 1 of 2 attempts used and pendingJobsCount 0 nothing waits any
  // more, so there is no yellow, and the ok icon shows if the queue is started.
  const showYellowErrorIcon = failed && triesLeft && pendingJobsCount > 0;
  const showOkIcon = isStarted && !isJobRunning && !showRedErrorIcon && !showYellowErrorIcon;
  return { ...queue, showRedErrorIcon, showYellowErrorIcon, showOkIcon };
}

export interface ToolbarRouteState {
  hideBackButton: boolean;
  hideMenuButton: boolean;
}

export function toolbarRouteState(url: string): ToolbarRouteState {
  // Only the part before a query or fragment counts: '/dashboard?version=1' is compared as
  // '/dashboard'.
  const [path] = url.split(/[?#]/);
  return {
    // At the start there is nothing to go back to.
    hideBackButton: path === '/' || path === '/dashboard',
    hideMenuButton: path.includes('/sfa-talu/order-detail/') || path === '/sfa-talu/visit-detail/sales-promo-contract',
  };
}
