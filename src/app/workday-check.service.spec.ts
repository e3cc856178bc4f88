/*
 * Checks that the workday entry opens only for those who need it and not twice at once. The check
 * and the entry are replaced by spies through their tokens, so the test decides when an entry
 * closes.
 */
import { expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { LoggerService } from '../core/logger.service';
import { User } from '../database/entities/users/user';
import { CurrentUser } from '../session/current-user';
import { CHECK_WORKDAY, ENTER_WORKDAY, WorkdayCheckService } from './workday-check.service';

function start(permission = 'mandatory_workday_information_pellix_sfa_app') {
  const user = new User({ permissions: { data: [permission] } });
  const closings: ((error?: Error) => void)[] = [];
  const check = vi.fn(async () => true);
  // Each entry stays open until the test calls its function in closings: without an argument it
  // resolves, with an error it rejects.
  const enter = vi.fn(
    () => new Promise<void>((resolve, reject) => closings.push((error) => (error ? reject(error) : resolve()))),
  );
  const service = createInjector([
    { provide: CurrentUser, useValue: { may: (needed: string) => user.hasPermissions([needed]) } },
    { provide: CHECK_WORKDAY, useValue: check },
    { provide: ENTER_WORKDAY, useValue: enter },
    { provide: LoggerService, useValue: { error: async () => '' } },
  ]).get(WorkdayCheckService);
  return { run: () => service.run(), check, enter, closings };
}

it('opens one entry at a time, the next also after one that failed', async () => {
  const workday = start();
  const first = workday.run();
  // Returns at once, since the first run has marked itself as running before its first await.
  await workday.run();
  await vi.waitFor(() => expect(workday.enter).toHaveBeenCalledOnce());
  await workday.run();
  expect([workday.check.mock.calls.length, workday.enter.mock.calls.length]).toEqual([1, 1]);
  // A failed entry is logged, not thrown, so the first run still resolves and frees the way. The
  // next check says no and opens nothing; the one after opens the second entry.
  workday.closings[0](new Error('no screen'));
  await first;
  workday.check.mockResolvedValueOnce(false);
  await workday.run();
  expect(workday.enter).toHaveBeenCalledOnce();
  void workday.run();
  await vi.waitFor(() => expect(workday.enter).toHaveBeenCalledTimes(2));
});

it('asks only those who have to record their workday', async () => {
  const workday = start('agenda_pellix_sfa_app');
  await workday.run();
  expect(workday.check).not.toHaveBeenCalled();
});
