/*
 * Tests how photos are ordered, captioned, added and replaced, using a logged-in test device and a
 * backend that starts empty. Each test puts attachment rows on the surface "wall", calls
 * SurfacePhotoChanges and reads the photos back through the photo service, so the checks see
 * stored rows and not return values alone. The device is offline from the setup on; the last test
 * goes online because it needs a row from the backend.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import type { MemoryFiles } from '../../../../testing/platform';
import { Files } from '../../../platform/files';
import {
  captionOf,
  SpecificationSurfacePhotoService,
} from '../../../services/specifications/specification-surface-photo.service';
import { SurfacePhotoChanges } from './surface-photo-changes.service';

const PHOTO = 220042;
/**
 * Its content is the word "drawn", by which the saved file is recognised later.
 */
const PICTURE = `data:image/jpeg;base64,${btoa('drawn')}`;
let backend: Backend;
let device: Device;
let app: Injector;
let changes: SurfacePhotoChanges;
let files: MemoryFiles;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
  // Cut off only after the login, which runs against the backend.
  device.network.online = false;
  changes = app.get(SurfacePhotoChanges);
  files = app.get(Files) as unknown as MemoryFiles;
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

/** Puts photos with these metadata on the surface; their uuids are the letters from "a" on. */
const keep = (...metas: (string | null)[]) =>
  keepHere(app, 'attachments', metas.map((meta, i) => ({ uuid: 'abcd'[i], type_id: PHOTO, related_model_uuid: 'wall', file_path: `${i}.jpg`, meta }))); // prettier-ignore
const meta = (caption: string, weight: number) => JSON.stringify([{ caption }, { weight }]);
const photos = () => app.get(SpecificationSurfacePhotoService).getSpecificationSurfacePhotos('wall');
/**
 * Joins the one-letter uuids into a word, so "bac" means that b stands first.
 */
const order = async () => (await photos()).map(({ uuid }) => uuid).join('');

// Moving the first photo down swaps a and b, and the sorted weights are dealt out again by place:
// 2, 5, 9 gives b 2 and a 5. Equal or missing weights cannot express an order, so all are
// renumbered from 1.
it.each([
  ['with weights of their own', [meta('A', 2), meta('B', 5), meta('C', 9)], ['b:2', 'a:5', 'c:9']],
  ['with equal weights', [meta('A', 3), meta('B', 3), meta('C', 3)], ['b:1', 'a:2', 'c:3']],
  ['without weights', [meta('A', 1), '[]', 'unreadable'], ['b:1', 'a:2', 'c:3']],
])('keeps the new order of photos %s', async (_, metas, weights) => {
  await keep(...metas);
  const [first, last] = [(await photos())[0], (await photos())[2]];
  await changes.move(first, 1);
  expect((await photos()).map(({ uuid, metadata }) => `${uuid}:${metadata[1].weight}`)).toEqual(weights);
  expect(captionOf((await photos())[1])).toBe('A');
  // The last photo has no neighbour behind it, so this move must change nothing.
  await changes.move(last, 1);
  expect(await order()).toBe('bac');
});

it('adds photos behind those that are there, also where one has no weight', async () => {
  await keep(meta('A', 4), null, '[]');
  // Writes the source address as the file's content, which later shows which picture ended up
  // where.
  vi.spyOn(files, 'copyFrom').mockImplementation(async (source, path) => {
    if (source.includes('broken')) throw new Error('No such file');
    await files.writeText(path, source);
  });
  await changes.add('wall', ['file:///1.jpg', 'file:///broken.jpg', 'file:///3.jpg']);
  const found = await photos();
  // One weight of 4 and two missing ones are renumbered to 1, 2, 3. The three new photos get 4, 5
  // and 6 by their place in the list, and the broken one leaves 5 unused.
  expect(found.map(({ metadata }) => metadata[1].weight)).toEqual([1, 2, 3, 4, 6]);
  expect(await files.readText(found[4].file_path!)).toBe('file:///3.jpg');
});

it('changes the caption alone, or replaces the photo by the one with its drawing', async () => {
  await keep(meta('A', 1), 'unreadable', meta('C', 7));
  await files.writeText('2.jpg', 'taken');
  expect(await changes.edit('a', 'Crack')).toBe(true);
  // An unreadable caption counts as empty, so typing nothing is no change and the metadata stays
  // as it was.
  expect(await changes.edit('b', '')).toBe(true);
  expect((await photos()).map((photo) => photo.meta)).toEqual([meta('Crack', 1), meta('C', 7), 'unreadable']);

  // The picture is written before any row is touched. When that fails, the old photo must still be
  // in its place.
  vi.spyOn(files, 'write').mockRejectedValueOnce(new Error('The device is full'));
  await expect(changes.edit('c', 'Rot', PICTURE)).rejects.toThrow('full');
  expect(await order()).toBe('acb');

  expect(await changes.edit('c', 'Rot', PICTURE)).toBe(true);
  const [, drawn] = await photos();
  expect(drawn).toMatchObject({ type_id: PHOTO, related_model_uuid: 'wall', synced_at: null, meta: meta('Rot', 7) });
  expect(await files.readText(drawn.file_path!)).toBe('drawn');
  // The drawing put a new row in place of c, so the old uuid now counts as deleted.
  expect(await changes.edit('c', 'Too late')).toBe(false);
});

it('keeps the caption that another device has written when its photo gets a drawing', async () => {
  const uuid = crypto.randomUUID();
  const photo = { uuid, type_id: PHOTO, related_model_uuid: 'wall' };
  const { id } = backend.data.insert('attachments', { ...photo, meta: meta('Theirs', 2) });
  await keepHere(app, 'attachments', [{ ...photo, id, remote_uuid: uuid, file_path: '0.jpg', meta: meta('Old', 1) }]);
  // Needed for edit to read the newer row before replacing the photo. The caption passed in equals
  // the local one, so it is not taken as typed, and both caption and weight come from the backend.
  device.network.online = true;
  await changes.edit(uuid, 'Old', PICTURE);
  expect((await photos()).map((each) => each.meta)).toEqual([meta('Theirs', 2)]);
});
