import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import type { SyncableEntity } from '../database/entity';
import type { BaseRemoteModelService } from '../sync/base-remote-model.service';
import { OpportunityService } from './opportunities/opportunity.service';
import { DirectOrderProductService } from './orders/direct-order-product.service';

let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
});
afterEach(() => device.end());

// Both services derive a column of what they send from one that nobody has edited here.
it.each([
  { type: OpportunityService, table: 'opportunities', kept: { competitors_ids: [3] }, edit: { name: 'Bridge' } },
  {
    type: DirectOrderProductService,
    table: 'direct_order_products',
    kept: { direct_order_id: 5, product_id: 1, quantity: 2 },
    edit: { quantity: 3 },
  },
])('changes nothing but the edit where a row of $table cannot be read first', async ({ type, table, kept, edit }) => {
  const service = (await device.logIn('rep.sfa')).get<BaseRemoteModelService<SyncableEntity>>(type);
  const { uuid } = backend.data.insert(table, kept);
  await service.readAgain([uuid]);
  await service.upsertLocalP({ uuid, ...edit });
  backend.faults.add({ kind: 500, match: 'GET' });
  expect(await service.push(uuid)).toBe('sent');
  expect(backend.data.row(table, uuid)).toMatchObject({ ...kept, ...edit });
});
