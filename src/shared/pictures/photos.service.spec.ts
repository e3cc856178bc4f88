/*
 * Tests `PhotosService` on a logged-in device with an empty back end and files in memory. Each
 * test gets a new device, which is ended afterwards, so that no rows or files pass from one test
 * to the next. Rows come in either through `photos.keep`, as pictures just taken, or through
 * `keepHere`, which can give them ids and times of their own.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import type { MemoryFiles } from '../../../testing/platform';
import { AttachmentType, type Attachment } from '../../database/entities/system/attachment';
import { Files } from '../../platform/files';
import { PhotosService } from './photos.service';

const STORE = { related_model_uuid: 'visit', type_id: AttachmentType.PHOTO };

let device: Device;
let app: Injector;
let files: MemoryFiles;
let photos: PhotosService;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.quorvane');
  files = app.get(Files) as unknown as MemoryFiles;
  // The copy gets the address of its source as its content, by which a test can tell where a file
  // came from. An address with "broken" in it fails before anything is written.
  vi.spyOn(files, 'copyFrom').mockImplementation(async (source, path) => {
    if (source.includes('broken')) throw new Error('No such file');
    await files.writeText(path, source);
  });
  photos = app.get(PhotosService);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

const weights = (rows: Attachment[]) => rows.map(({ metadata }) => metadata[1].weight);

// The place is that of the address in the list, not among those kept: 0 + 5 and 2 + 5 give 5 and
// 7, and the failed one leaves a gap at 6.
it('keeps what can be copied, each with its own values', async () => {
  const kept = await photos.keep(['file:///1.jpg', 'file:///broken.jpg', 'file:///3.jpg'], (place) => ({
    ...STORE,
    metadata: [{ caption: '' }, { weight: place + 5 }],
  }));
  expect(weights(kept)).toEqual([5, 7]);
  // Row and file still belong together after the gap: the second row kept has the third picture.
  expect(await files.readText(kept[1].file_path!)).toBe('file:///3.jpg');
  expect(await photos.of(STORE)).toHaveLength(2);
});

it('replaces a photo only when the new one is stored', async () => {
  const [old] = await photos.keep(['file:///old.jpg'], () => STORE);
  // `keep` gives an empty list here, so `replace` returns null before it comes to remove the old
  // photo.
  expect(await photos.replace(old, 'file:///broken.jpg', STORE)).toBeNull();
  expect(await photos.of(STORE)).toMatchObject([{ uuid: old.uuid }]);

  const fresh = await photos.replace(old, 'file:///new.jpg', STORE);
  expect(await photos.of(STORE)).toMatchObject([{ uuid: fresh!.uuid }]);
  // The old file is gone along with its row, and the failed attempt left none behind.
  expect([...files.contents.keys()]).toEqual([fresh!.file_path]);
});

it('marks a photo that the back end knows as deleted, and counts it no more', async () => {
  await keepHere(app, 'attachments', [{ uuid: 'known', ...STORE, file_path: 'known.jpg' }]);
  await photos.replace((await photos.of(STORE))[0], 'file:///new.jpg', STORE);
  expect(await photos.of(STORE)).toHaveLength(1);
  // Read from the table itself, since `of` leaves out what is deleted. The row has to be there
  // still, with its mark.
  expect((await localTable(app, 'attachments').findOne({ uuid: 'known' }))?.['deleted_at' as never]).toBeTruthy();
});

it('shows the same photo first on every device', async () => {
  // The clock of a device and the arrival of the other one's photo tell different times.
  const sent = { uuid: 'sent first', id: 1, created_at: '2024-05-06 10:10:00', ...STORE };
  // Ids and times disagree on purpose: by time 10:10 would come first, by id 2 comes before 1.
  await keepHere(app, 'attachments', [sent, { ...sent, uuid: 'sent last', id: 2, created_at: '2024-05-06 10:05:00' }]);
  expect((await photos.of(STORE)).map(({ uuid }) => uuid)).toEqual(['sent last', 'sent first']);
  // A photo just taken has no id, which counts as infinite and so comes before 2.
  const [taken] = await photos.keep(['file:///new.jpg'], () => STORE);
  expect((await photos.of(STORE))[0].uuid).toBe(taken.uuid);
});

it('fetches missing files one after another, without those that nobody waits for any more', async () => {
  await files.writeText('here.jpg', 'Here');
  await keepHere(app, 'attachments', [{ uuid: 'a', ...STORE }, { uuid: 'b', ...STORE }, { uuid: 'c', ...STORE }]); // prettier-ignore
  const running: string[] = [];
  // Notes at each start which fetches are under way. Two at once would give an entry such as
  // "a,c".
  const log: string[] = [];
  const service = photos['attachments'];
  vi.spyOn(service, 'fileOf').mockImplementation(async ({ uuid }) => {
    running.push(uuid);
    log.push(running.join());
    // Gives the other calls a chance to start while this one is still running; without it an
    // overlap could not show.
    await Promise.resolve();
    running.pop();
    return uuid === 'a' ? null : 'here.jpg';
  });
  const found = await Promise.all([
    photos.url({ uuid: 'a' }),
    photos.url({ uuid: 'b' }, () => false),
    photos.url({ uuid: 'c', file_path: 'gone.jpg' }),
    photos.url({ uuid: 'd', file_path: 'here.jpg' }),
  ]);
  // "b" is not wanted when its turn comes, and "d" has its file here already. That "a" finds
  // nothing does not stop "c", whose named file does not exist.
  expect(log).toEqual(['a', 'c']);
  expect(found.map((url) => url?.split(':')[0])).toEqual([undefined, undefined, 'blob', 'blob']);
});
