import { unzipSync, zipSync } from 'fflate';
import { afterEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { clock } from '../core/clock';
import { EventsService } from '../core/events.service';
import { DatabaseService } from '../database/database.service';
import { Archives } from '../platform/archives';
import { Files } from '../platform/files';
import { KeyValueStore } from '../platform/key-value-store';
import { ApplicationCrashReportsService } from './application-crash-reports.service';

const USER = 'rep.quorvane';
const DATABASE = `brisacrm.${USER}.sqlite`;
const TODAY = Date.UTC(2024, 4, 1, 10);

afterEach(() => vi.restoreAllMocks());

it('sends the database as an archive and counts the uploads of a day', async () => {
  const now = vi.spyOn(clock, 'now').mockReturnValue(TODAY);
  const backend = createBackend({ empty: true, now: () => clock.now() });
  const app = await new Device(backend).logIn(USER);
  const content = crypto.getRandomValues(new Uint8Array(50_000));
  vi.spyOn(app.get(DatabaseService), 'exportDatabase').mockImplementation(async () => content.slice());
  vi.spyOn(app.get(Archives), 'zip').mockImplementation(async (name, data) => zipSync({ [name]: data }));
  const service = app.get(ApplicationCrashReportsService);
  const uploads = async () => JSON.parse((await app.get(KeyValueStore).get(`${USER}.db.upload`))!);
  const told = vi.fn();
  app.get(EventsService).subscribe('db:upload', told);

  await service.performDbUpload({ application: 'Quorvane', title: '', description: 'Slow lists' });
  const [{ file, ...fields }] = backend.databaseUploads;
  expect(fields).toEqual({ application: 'Quorvane', title: DATABASE, description: 'Slow lists' });
  expect(file.name).toBe(`${DATABASE}.zip`);
  expect(unzipSync(new Uint8Array(await file.arrayBuffer()))).toEqual({ [DATABASE]: content });
  await service.performDbUpload({ application: 'Quorvane', title: 'Again', description: '' });
  expect(await uploads()).toEqual({ date: '2024-05-01', uploads: 2 });

  now.mockReturnValue(TODAY + 86_400_000);
  for (const kind of [500, 'html', 'error-record', 'offline'] as const) {
    backend.faults.add({ kind, match: 'POST application-crash-reports', times: 1 });
    await expect(service.performDbUpload({ application: 'Quorvane', title: '', description: '' })).rejects.toThrow();
    backend.faults.clear();
    expect(await app.get(Files).exists(`${DATABASE}.zip`)).toBe(false);
  }
  expect(await uploads()).toEqual({ date: '2024-05-01', uploads: 2 });
  await service.performDbUpload({ application: 'Quorvane', title: '', description: '' });
  expect(await uploads()).toEqual({ date: '2024-05-02', uploads: 1 });
  expect(told).toHaveBeenCalledTimes(3);
});
