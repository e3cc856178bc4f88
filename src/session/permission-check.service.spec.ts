import { beforeEach, expect, it } from 'vitest';
import { createInjector } from '../../testing/injector';
import { MemoryConnection } from '../../testing/memory-connection';
import { platformProviders } from '../../testing/platform';
import { DatabaseService } from '../database/database.service';
import { StandardListItem } from '../database/entities/system/standard-list-item';
import { User } from '../database/entities/users/user';
import { LocalTable } from '../database/local-table';
import { AuthenticatedUserService } from './authenticated-user.service';
import { BasePermissionCheckService } from './permission-check.service';

let checks: BasePermissionCheckService;
let users: AuthenticatedUserService;

beforeEach(async () => {
  const connection = await MemoryConnection.open();
  await new LocalTable(connection, StandardListItem, 'std_list_item').save([
    { uuid: '1', id: 75, type: 'SelectionCountries', value: 'France' },
    { uuid: '2', id: 152, type: 'SelectionCountries', value: 'Netherlands' },
    { uuid: '3', id: 75, type: 'SelectionLanguages', value: 'Dutch' },
  ]);
  const injector = createInjector([...platformProviders(), { provide: DatabaseService, useValue: connection }]);
  checks = injector.get(BasePermissionCheckService);
  users = injector.get(AuthenticatedUserService);
});

it('answers from the stored user as it is now', async () => {
  expect(await checks.hasPermission(['read_tasks'])).toEqual({ read_tasks: false });
  expect(await checks.isFromCountry('France')).toBe(false);

  const record = { country_id: 75, permissions: { data: ['read_tasks'] }, roles: { data: ['FR_DEFAULT'] } };
  await users.setAuthenticatedUserP(new User(record));
  expect(await checks.hasPermission(['read_tasks', 'read_cases'])).toEqual({ read_tasks: true, read_cases: false });
  expect(await checks.can('read_cases')).toBe(false);
  expect(await checks.hasRole(['NL_DEFAULT', 'FR_DEFAULT'])).toBe(true);
  expect(await checks.hasRole('NL_DEFAULT')).toBe(false);
  expect(await checks.isFromCountry('France')).toBe(true);
  expect(await checks.isFromCountry(['Netherlands', 'Dutch'])).toBe(false);
});
