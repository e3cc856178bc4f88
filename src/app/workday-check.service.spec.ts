import { expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { LoggerService } from '../core/logger.service';
import { User } from '../database/entities/users/user';
import { AuthService } from '../session/auth.service';
import { CHECK_WORKDAY, WorkdayCheckService } from './workday-check.service';

function service(permission: string, check: () => Promise<void>) {
  const user = new User({ permissions: { data: [permission] } });
  return createInjector([
    { provide: AuthService, useValue: { loggedUser: () => user } },
    { provide: CHECK_WORKDAY, useValue: check },
    { provide: LoggerService, useValue: { error: async () => '' } },
  ]).get(WorkdayCheckService);
}

it('runs one check at a time, the next also after one that failed', async () => {
  const ends: ((error?: Error) => void)[] = [];
  const check = vi.fn(
    () => new Promise<void>((resolve, reject) => ends.push((error) => (error ? reject(error) : resolve()))),
  );
  const workday = service('mandatory_workday_information_pellix_sfa_app', check);
  const first = workday.run();
  await workday.run();
  expect(check).toHaveBeenCalledTimes(1);
  ends[0](new Error('no table'));
  await first;
  void workday.run();
  expect(check).toHaveBeenCalledTimes(2);
});

it('asks only those who have to record their workday', async () => {
  const check = vi.fn(async () => undefined);
  await service('agenda_pellix_sfa_app', check).run();
  expect(check).not.toHaveBeenCalled();
});
