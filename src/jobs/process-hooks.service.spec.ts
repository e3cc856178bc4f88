import { expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { KeyValueStore } from '../platform/key-value-store';
import { ModelServices } from './model-services';
import { ProcessHooksService } from './process-hooks.service';

it('reads the products again once for each user, and remembers only what succeeded', async () => {
  const synchronizeFirst = vi.fn().mockRejectedValueOnce(new Error('offline'));
  const find = vi.fn().mockResolvedValueOnce(null).mockResolvedValue({ synchronizeFirst });
  const injector = createInjector([...platformProviders(), { provide: ModelServices, useValue: { find } }]);
  const storage = injector.get(KeyValueStore);
  const hooks = injector.get(ProcessHooksService);
  const key = (username: string) => storage.get(`add-new-field-to-products-table.${username}`);
  await storage.set('authentication.user', { username: 'ann' });

  await hooks.process();
  expect(await key('ann')).toBeNull();
  await expect(hooks.process()).rejects.toThrow('offline');
  expect(await key('ann')).toBeNull();
  await hooks.process();
  await hooks.process();
  expect(await key('ann')).not.toBeNull();
  expect(synchronizeFirst).toHaveBeenCalledTimes(2);
  await storage.set('authentication.user', { username: 'bob' });
  await hooks.process();
  expect(synchronizeFirst).toHaveBeenCalledTimes(3);
});
