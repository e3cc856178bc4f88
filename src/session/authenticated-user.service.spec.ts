import { expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { DatabaseService } from '../database/database.service';
import { User } from '../database/entities/users/user';
import { KeyValueStore } from '../platform/key-value-store';
import { AccessTokenStore } from './access-token';
import { AuthenticatedUserService } from './authenticated-user.service';

it('gives nobody the data of somebody else who had his user name before', async () => {
  const users = createInjector([...platformProviders(), { provide: DatabaseService, useValue: {} }]).get(AuthenticatedUserService); // prettier-ignore
  const names: string[] = [];
  for (const [id, username] of [
    [1, 'jan'],
    [1, 'jan.smit'],
    [2, 'jan'],
    [2, 'jan'],
    [1, 'jan.smit'],
  ] as const) {
    // prettier-ignore
    await users.setAuthenticatedUserP(new User({ id, username }));
    names.push((await users.getAuthenticatedUserP())!.username);
  }
  expect(names).toEqual(['jan', 'jan', 'jan-2', 'jan-2', 'jan']);
});

it('knows the stored user and the chosen languages until the logout', async () => {
  const closeDatabaseP = vi.fn(async () => undefined);
  const injector = createInjector([...platformProviders(), { provide: DatabaseService, useValue: { closeDatabaseP } }]);
  const users = injector.get(AuthenticatedUserService);
  const token = injector.get(AccessTokenStore);
  const storage = injector.get(KeyValueStore);
  await storage.set('ann.settings.language', 'nl');
  await storage.set('bob.settings.language', 'pl');
  expect(await users.getUserSelectedLanguageP()).toBeNull();

  await token.set({ access_token: 'jwt', token_type: 'Bearer' });
  await users.setAuthenticatedUserP(new User({ username: 'ann', permissions: { data: ['read_tasks'] } }));
  expect((await users.getAuthenticatedUserP())?.hasPermissions(['read_tasks'])).toBe(true);
  expect(await users.getUserSelectedLanguageP()).toBe('nl');
  expect(await users.getUserSelectedLanguageP(new User({ username: 'bob' }))).toBe('pl');

  await users.logout();
  expect(closeDatabaseP).toHaveBeenCalledOnce();
  expect(await users.getAuthenticatedUserP()).toBeNull();
  expect(await token.authorization()).toEqual({});
  expect(await storage.keys()).toEqual(['ann.settings.language', 'bob.settings.language']);
});
