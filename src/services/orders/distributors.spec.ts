/*
 * Runs synchronizations against a simulated back end and looks at the local rows they leave. It
 * begins with an empty back end and a device logged in to it, fetches links together with their
 * accounts, then fetches one stock twice, with its uuid replaced in between.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { localTable } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { DistributorStockService } from './distributor-stock.service';
import { UserDistributorService } from '../users/user-distributor.service';

let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
});
afterEach(() => device.end());

it('come with their accounts, and their stocks stay the same whatever uuid an answer gives them', async () => {
  const app = await device.logIn('telesales.sfa');
  const user = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  const account = backend.data.insert('accounts', record('accounts', { name: 'Wholesale' }));
  // Both links point to one account, which must still be stored only once.
  const links = [1, 2].map(() => record('user_distributors', { user_id: user.id, account_id: account.id }));
  for (const link of links) backend.data.insert('user_distributors', link);
  await app.get(UserDistributorService).synchronizeOneWayP();
  expect(await localTable(app, 'accounts').find({})).toMatchObject([{ name: 'Wholesale' }]);

  const stocks = app.get(DistributorStockService);
  const stock = { id: 5, account_id: account.id, product_id: 1 };
  backend.data.load('distributor_stocks', [
    { uuid: 'first', ...stock, quantity: 3, updated_at: '2024-05-01 10:00:00' },
  ]);
  await stocks.synchronizeOneWayP();
  const [before] = await stocks.findLocalP();
  // The stock is replaced by one with the same id 5 but another uuid and quantity.
  backend.data.remove('distributor_stocks', 'first');
  backend.data.load('distributor_stocks', [
    { uuid: 'second', ...stock, quantity: 2, updated_at: backend.data.now(), created_at: backend.data.now() },
  ]);
  await stocks.synchronizeOneWayP();
  // The quantity follows the second answer, from 3 to 2, while the uuid stays as first stored. The
  // match also checks the length of the list, so a duplicate row would fail here.
  expect(await stocks.findLocalP()).toMatchObject([{ uuid: before.uuid, id: 5, quantity: 2 }]);
});
