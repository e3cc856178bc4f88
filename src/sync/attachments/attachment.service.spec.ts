import { Injectable, type Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { Fault } from '../../../dev-server/faults';
import { Device } from '../../../testing/device';
import type { Attachment } from '../../database/entities/system/attachment';
import { Files } from '../../platform/files';
import { SynchronizationModalService } from '../synchronization-modal.service';
import { AttachmentService } from './attachment.service';

const PHOTO = 220053;
const VISIT = crypto.randomUUID();

@Injectable({ providedIn: 'root' })
class Photos extends AttachmentService {
  override readonly modelStorageKey = 'photos';
  override readonly attachmentType = PHOTO;
  override readonly uploadApiRoute = 'visits';
  override readonly relatedModelEntity = 'Visit';
}

let backend: Backend;
let devices: Device[];
let app: Injector;
let photos: Photos;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  devices = [];
  await use(await newDevice().logIn('rep.quorvane'));
});
afterEach(() => Promise.all(devices.map((device) => device.end())));

function newDevice(): Device {
  const device = new Device(backend);
  devices.push(device);
  return device;
}

async function use(started: Injector): Promise<void> {
  app = started;
  photos = app.get(Photos);
}

async function take(name: string, on = app): Promise<Attachment> {
  await on.get(Files).writeText(name, `bytes of ${name}`);
  const photo = { related_model_uuid: VISIT, type_id: PHOTO, file_path: name, metadata: [{ caption: name }] };
  return on.get(Photos).upsertLocalP(photo);
}

/** Photos that a colleague took and sent. */
async function takenElsewhere(...names: string[]): Promise<void> {
  const other = await newDevice().logIn('deco.quorvane');
  for (const name of names) await take(name, other);
  await other.get(Photos).synchronizeP();
}

const there = () => backend.data.rows('attachments');
const stored = (photo: Attachment) => photos.findOneLocalP({ uuid: photo.uuid }) as Promise<Attachment>;
const textOf = async (name: string | null) => name && app.get(Files).readText(name);

/** The bytes as the back end has them. */
async function bytesThere(uuid: string): Promise<string> {
  const other = await newDevice().logIn('deco.quorvane');
  await other.get(Photos).synchronizeP();
  const name = await other.get(Photos).fileOf({ uuid });
  return other.get(Files).readText(name!);
}

describe('sending', () => {
  it('uploads a photo once and then sends its changes', async () => {
    const photo = await take('shelf.PNG');
    await photos.synchronizeP();
    expect(there()).toMatchObject([{ uuid: photo.uuid, type_id: PHOTO, related_model_uuid: VISIT }]);
    expect(await bytesThere(photo.uuid)).toBe('bytes of shelf.PNG');
    const sent = await stored(photo);
    expect(sent).toMatchObject({ remote_uuid: photo.uuid, id: there()[0].id });
    expect(sent.needsSync()).toBe(false);

    sent.metadata = [{ caption: 'Top shelf' }];
    await photos.upsertLocalP(sent);
    await photos.synchronizeP();
    expect(there()).toMatchObject([{ meta: [{ caption: 'Top shelf' }] }]);
  });

  it.each<Fault & { arrived: boolean }>([
    { kind: 'not-processed', match: 'POST', arrived: false },
    { kind: 'answer-lost', match: 'POST', arrived: true },
    { kind: 'html', match: 'POST', arrived: false },
    { kind: 500, match: 'POST', arrived: false },
    { kind: 'offline', match: 'GET attachments/', arrived: true },
    { kind: 'html', match: 'GET attachments/', arrived: true },
    { kind: 404, match: 'GET attachments/', arrived: true },
  ])('uploads again after $kind at $match only what did not arrive', async ({ arrived, ...fault }) => {
    const photo = await take('shelf.jpg');
    backend.faults.add(fault);
    await expect(photos.push(photo.uuid)).rejects.toThrow();
    expect((await stored(photo)).needsSync()).toBe(true);
    backend.faults.clear();

    await use(await devices[0].restart());
    const again = await stored(photo);
    again.metadata = [{ caption: 'Edited meanwhile' }];
    await photos.upsertLocalP(again);
    const { fetch } = backend;
    const methods: string[] = [];
    backend.fetch = (request) => {
      methods.push(request.method);
      return fetch(request);
    };
    await photos.push(photo.uuid);
    expect(methods).toEqual(arrived ? ['GET', 'PATCH'] : ['GET', 'POST', 'GET']);
    expect(there()).toMatchObject([{ uuid: photo.uuid, meta: [{ caption: 'Edited meanwhile' }] }]);
    expect(await bytesThere(photo.uuid)).toBe('bytes of shelf.jpg');
    expect(await photos.unsentUuids()).toEqual([]);
  });

  it.each(['proxy', 404, 'offline'] as const)('has lost its connection, and was not refused, at "%s"', async (kind) => {
    const photo = await take('shelf.jpg');
    backend.faults.add({ kind });
    await expect(photos.push(photo.uuid)).rejects.toMatchObject({ status: -1 });
  });

  it('uses the uuid that the back end gave a photo', async () => {
    const photo = await take('shelf.jpg');
    const other = crypto.randomUUID();
    const { fetch } = backend;
    // This back end names the photo anew, and finds it by the device's name too.
    backend.fetch = async (request) => {
      const url = request.url.replace(other, photo.uuid);
      const answer = await fetch(
        url === request.url
          ? request
          : new Request(url, { method: request.method, body: null, headers: request.headers }),
      );
      const text = await answer.text();
      return new Response(answer.status === 204 ? null : text.replaceAll(photo.uuid, other), answer);
    };
    await photos.synchronizeP();
    expect(await stored(photo)).toMatchObject({ remote_uuid: other });
    await photos.synchronizeFromInitialDate();
    expect(await photos.findLocalP({})).toHaveLength(1);
    await photos.deleteP(photo);
    await photos.synchronizeP();
    expect([there(), await photos.findLocalP({})]).toEqual([[], []]);
  });
});

describe('deleting', () => {
  it.each<{ name: string; before: (photo: Attachment) => Promise<unknown>; requests: number }>([
    { name: 'was never sent', before: async () => undefined, requests: 0 },
    { name: 'was sent', before: (photo) => photos.push(photo.uuid), requests: 1 },
    {
      name: 'may have arrived',
      before: (photo) => {
        backend.faults.add({ kind: 'answer-lost', match: 'POST', times: 1 });
        return photos.push(photo.uuid).catch(() => undefined);
      },
      requests: 2,
    },
    {
      name: 'is gone there',
      before: async (photo) => {
        await photos.push(photo.uuid);
        backend.data.remove('attachments', photo.uuid);
      },
      requests: 1,
    },
  ])('removes a photo that $name on both sides, with its file', async ({ before, requests }) => {
    const photo = await take('shelf.jpg');
    await before(photo);
    const { fetch } = backend;
    const sent = vi.fn(fetch);
    backend.fetch = sent;
    await photos.deleteP(photo);
    await photos.pushAll();
    expect(sent).toHaveBeenCalledTimes(requests);
    expect([there(), await photos.findLocalP({})]).toEqual([[], []]);
    expect(await app.get(Files).exists('shelf.jpg')).toBe(false);
  });

  it('keeps a file that another row names, also one that is just being saved', async () => {
    const photo = await take('shelf.jpg');
    const copy = { related_model_uuid: VISIT, type_id: PHOTO, file_path: 'shelf.jpg' };
    await Promise.all([photos.deleteP(photo), photos.upsertLocalP(copy)]);
    expect(await textOf('shelf.jpg')).toBe('bytes of shelf.jpg');
    vi.spyOn(app.get(Files), 'remove').mockRejectedValue(new Error('The file is in use.'));
    await photos.deleteLocalP(await photos.findLocalP());
    expect(await photos.findLocalP({})).toEqual([]);
  });
});

describe('receiving', () => {
  it('fetches the files one after another and a failed one when it is asked for', async () => {
    await takenElsewhere('a.jpg', 'b.jpg', 'c.jpg');
    const [, failing] = there();
    backend.faults.add({ kind: 'html', match: `GET ${failing.uuid}/download` });
    const counts = new Set<string>();
    app.get(SynchronizationModalService).paginationText$.subscribe((text) => counts.add(text));
    await photos.synchronizeP();
    expect([...counts]).toEqual(expect.arrayContaining(['1 / 3', '2 / 3', '3 / 3']));

    const here = await photos.findLocalP();
    expect(here.map(({ uuid }) => uuid).sort()).toEqual(
      there()
        .map(({ uuid }) => uuid)
        .sort(),
    );
    expect(here.filter(({ file_path }) => !file_path)).toMatchObject([{ uuid: failing.uuid }]);
    expect(await photos.unsentUuids()).toEqual([]);
    expect(await photos.fileOf(failing)).toBeNull();

    backend.faults.clear();
    const [name, same] = await Promise.all([photos.fileOf(failing), photos.fileOf(failing)]);
    expect(name).toMatch(new RegExp(`^${failing.uuid}_[0-9a-z]+$`));
    expect(same).toBe(name);
    expect(await textOf(name)).toBe('bytes of b.jpg');
    devices[0].network.online = false;
    expect(await photos.fileOf(failing)).toBe(name);
  });

  it('goes on with the files after the connection was lost and the app restarted', async () => {
    await takenElsewhere('a.jpg', 'b.jpg', 'c.jpg', 'd.jpg');
    const mine = await take('mine.jpg');
    backend.faults.add({ kind: 'offline', match: '/download', after: 1 });
    await photos.synchronizeP();
    expect((await photos.findLocalP()).filter(({ file_path }) => file_path)).toHaveLength(2);
    expect((await stored(mine)).needsSync()).toBe(false);

    backend.faults.clear();
    await use(await devices[0].restart());
    await photos.synchronizeP();
    const texts = await Promise.all((await photos.findLocalP()).map(({ file_path }) => textOf(file_path)));
    expect(texts.sort()).toEqual(['a', 'b', 'c', 'd', 'mine'].map((name) => `bytes of ${name}.jpg`));
  });

  it('takes only the attachments of allowed records, and none without a record', async () => {
    const rows = ['one', 'two', null].map((related_model_uuid) =>
      backend.data.insert('attachments', { type_id: PHOTO, related_model_uuid }),
    );
    await photos.insertRemoteAttachments({ remoteAttachments: [...rows], whitelist: [] });
    expect(await photos.findLocalP()).toEqual([]);
    await photos.insertRemoteAttachments({ remoteAttachments: [...rows], whitelist: ['two'] });
    expect(await photos.findLocalP()).toMatchObject([{ remote_uuid: rows[1].uuid }]);
    await photos.insertRemoteAttachments({ remoteAttachments: [...rows] });
    expect(await photos.findLocalP()).toHaveLength(2);
  });

  it('makes no address and no file name of a key that is no uuid', async () => {
    const key = '../../accounts/1';
    const photo = await photos.upsertLocalP({
      uuid: 'odd',
      remote_uuid: key,
      type_id: PHOTO,
      related_model_uuid: VISIT,
    });
    const sent = vi.fn(backend.fetch);
    backend.fetch = sent;
    expect(await photos.fileOf(photo)).toBeNull();
    expect(() => photos.getURLForDownload(photo)).toThrow();
    await expect(photos.push('odd')).rejects.toThrow();
    expect(sent).not.toHaveBeenCalled();
  });
});
