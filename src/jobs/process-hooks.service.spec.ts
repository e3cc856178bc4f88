import { expect, it, vi } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { record } from '../../testing/records';
import { DatabaseService } from '../database/database.service';
import { KeyValueStore } from '../platform/key-value-store';
import { ProductService } from '../services/products/product.service';
import { ModelServices } from '../services/model-services';
import { ProcessHooksService } from './process-hooks.service';
import { SynchronizationService } from './synchronization.service';

it('reads the products again once for each user, and remembers only what succeeded', async () => {
  const synchronizeOneWayP = vi.fn().mockRejectedValueOnce(new Error('offline'));
  const find = vi
    .fn()
    .mockResolvedValue({ modelStorageKey: 'products', synchronizeOneWayP, hasRows: async () => true });
  const injector = createInjector([...platformProviders(), { provide: ModelServices, useValue: { find } }]);
  const storage = injector.get(KeyValueStore);
  const hooks = injector.get(ProcessHooksService);
  const key = (username: string) => storage.get(`add-new-field-to-products-table.${username}`);
  await storage.set('authentication.user', { username: 'ann' });

  await expect(hooks.process()).rejects.toThrow('offline');
  expect(await key('ann')).toBeNull();
  await hooks.process();
  await hooks.process();
  expect(await key('ann')).not.toBeNull();
  expect(synchronizeOneWayP).toHaveBeenCalledTimes(2);
  await storage.set('authentication.user', { username: 'bob' });
  await hooks.process();
  expect(synchronizeOneWayP).toHaveBeenCalledTimes(3);
});

it('brings the products to who plans stores as soon as he has his rights, and again after a move to another country', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const backend = createBackend({ scale: 0.1 });
  const device = new Device(backend);
  const app = await device.logIn('stores.quorvane');
  const { fetch } = backend;
  const hooks = async () => {
    await app.get(ProcessHooksService).process();
    return app.get(ProductService).countWhereP();
  };
  backend.fetch = async (request) =>
    request.url.includes('/my-products') ? Response.json({ data: [] }) : fetch(request);
  expect(await hooks()).toBe(0);
  backend.fetch = fetch;
  const all = await hooks();
  expect(all).toBeGreaterThan(0);

  const [{ uuid }] = await app.get(ProductService).findLocalP();
  await app.get(DatabaseService).run([{ sql: 'DELETE FROM products WHERE uuid = ?', values: [uuid] }]);
  expect(await hooks()).toBe(all - 1);
  // As a move does; one product has come since with a visit.
  await app.get(SynchronizationService).forgetModelDates({ username: 'stores.quorvane' });
  expect(await hooks()).toBe(all);
  // An earlier version held him for served as well.
  await app.get(DatabaseService).run([{ sql: 'DELETE FROM products' }]);
  expect(await hooks()).toBe(all);
  await device.end();
});

it('fills a new column of every product and keeps those that only a visit needs', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const device = new Device(createBackend({ scale: 0.1 }));
  const app = await device.logIn('rep.quorvane');
  const products = app.get(ProductService);
  await products.synchronizeOneWayP();
  const names = async () => (await app.get(DatabaseService).rows({ sql: 'SELECT name FROM products' })).flat().sort();
  const before = await names();
  const synced_at = '2099-01-01 00:00:00';
  await products.getRepository().save([record('products', { uuid: 'in-store', name: 'In store', synced_at })]);
  await app.get(DatabaseService).run([{ sql: "UPDATE products SET name = '' WHERE uuid <> 'in-store'" }]);
  await app.get(ProcessHooksService).process();
  expect(await names()).toEqual([...before, 'In store'].sort());
  await device.end();
});
