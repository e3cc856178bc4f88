import { expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { DocumentFoldersService } from './document-folders.service';
import { DocumentsService } from './documents.service';

it('brings the documents of the retail standards, also old ones of a folder that is new here', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const backend = createBackend({ largestPortfolio: 20 });
  const device = new Device(backend);
  const app = await device.logIn('stores.quorvane');
  const [folders, documents] = [app.get(DocumentFoldersService), app.get(DocumentsService)];
  const synchronise = async () => {
    await folders.synchronizeOneWayP();
    await documents.synchronizeOneWayP();
  };
  const names = async () => (await documents.findLocalP()).map(({ name }) => name);

  const old = { created_at: '2020-01-01 00:00:00', updated_at: '2020-01-01 00:00:00' };
  const file = { path: '/', document_full_path: '/', mime: 'application/pdf', ...old };
  const other = backend.data.insert('document_folders', { name: 'Contracts', parent_folder_id: null, ...old });
  backend.data.insert('documents', { ...file, name: 'Lease', folder_id: other.id });
  await synchronise();
  expect((await folders.findLocalP()).map(({ name }) => name)).not.toContain('Contracts');
  expect(await names()).toContain('Store layout');
  expect(await names()).not.toContain('Lease');

  const [root] = backend.data.rows('document_folders');
  backend.data.change('document_folders', other.uuid, { parent_folder_id: root.id });
  await synchronise();
  expect(await names()).toContain('Lease');
  await device.end();
});
