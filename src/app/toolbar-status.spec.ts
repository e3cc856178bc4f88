/*
 * Checks the two functions behind the toolbar with tables of cases: which sync icon shows for a
 * state of the job queue, and which buttons are hidden for a URL.
 */
import { expect, it } from 'vitest';
import { toolbarRouteState, toolbarSyncStatus } from './toolbar-status';

/**
 * With max_retries at 2, failed(1) has a try left, while failed(2) and failed(3) have none.
 */
const failed = (attempts: number) => ({ attempts, max_retries: 2, error: { message: 'HTTP 500' } });
const queued = { attempts: 0, max_retries: 2 };

// The last column names the one icon expected, and an empty one means none. All three flags are
// compared, so two icons at once would fail too.
it.each([
  ['idle after a start', 0, false, null, 'ok'],
  ['idle, jobs waiting for the network', 3, false, queued, 'ok'],
  ['a job running', 1, true, null, ''],
  ['a job running after one that failed', 1, true, failed(2), ''],
  ['failed for good', 0, false, failed(2), 'red'],
  ['failed for good while others wait', 4, false, failed(3), 'red'],
  ['failed and waiting for its next try', 1, false, failed(1), 'yellow'],
  ['failed with tries left, but taken off the queue', 0, false, failed(1), 'ok'],
])('%s', (_, pendingJobsCount, isJobRunning, latestExecutedJob, icon) => {
  const status = toolbarSyncStatus({ isStarted: true, pendingJobsCount, isJobRunning, latestExecutedJob });
  const { showOkIcon, showRedErrorIcon, showYellowErrorIcon } = status;
  expect({ showOkIcon, showRedErrorIcon, showYellowErrorIcon }).toEqual({
    showOkIcon: icon === 'ok',
    showRedErrorIcon: icon === 'red',
    showYellowErrorIcon: icon === 'yellow',
  });
});

// Apart from isStarted this is the idle queue of the first case above, which gives the ok icon.
it('does not say that all was sent before it is known', () => {
  const queue = { isStarted: false, pendingJobsCount: 0, isJobRunning: false, latestExecutedJob: null };
  expect(toolbarSyncStatus(queue).showOkIcon).toBe(false);
});

// The columns say which buttons are visible, so they are negated for the hide flags.
it.each([
  ['/', false, true],
  ['/dashboard', false, true],
  ['/dashboard?version=sfa-1.0.0', false, true],
  ['/settings', true, true],
  ['/sfa-talu/order-detail/5e0c', true, false],
  ['/sfa-talu/visit-detail/sales-promo-contract', true, false],
  ['/sfa-talu/visit-detail/5e0c', true, true],
])('%s: back %s, menu %s', (url, back, menu) => {
  expect(toolbarRouteState(url)).toEqual({ hideBackButton: !back, hideMenuButton: !menu });
});
