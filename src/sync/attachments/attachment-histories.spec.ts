import { Injectable } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { FAULTS, randomNumbers } from '../../../testing/sync-histories/actions';
import { Files } from '../../platform/files';
import { AttachmentTransfer } from './attachment-transfer.service';
import { AttachmentService } from './attachment.service';

@Injectable({ providedIn: 'root' })
class Photos extends AttachmentService {
  override readonly modelStorageKey = 'photos';
  override readonly attachmentType = 220053;
  override readonly uploadApiRoute = 'visits';
  override readonly relatedModelEntity = 'Visit';
}

/** Photos are taken, described, deleted and sent under faults and restarts. Gives what each side has in the end. */
async function live(seed: number, length: number): Promise<[here: string[], there: string[]]> {
  const random = randomNumbers(seed);
  const whole = (below: number) => Math.floor(random() * below);
  const backend = createBackend({ empty: true });
  const device = new Device(backend);
  let app = await device.logIn('rep.quorvane');
  const photos = () => app.get(Photos);
  const anyPhoto = async () => {
    const rows = await photos().findLocalP();
    return rows[whole(rows.length)];
  };
  const actions: (() => Promise<unknown>)[] = [
    async () => {
      const file_path = `photo ${whole(1e9)}.jpg`;
      await app.get(Files).writeText(file_path, file_path);
      await photos().upsertLocalP({ related_model_uuid: 'visit', type_id: 220053, file_path, meta: '[]' });
    },
    async () => {
      const photo = await anyPhoto();
      if (photo) await photos().upsertLocalP({ uuid: photo.uuid, metadata: [{ caption: `caption ${whole(1e9)}` }] });
    },
    async () => photos().deleteP(await anyPhoto()),
    async () => {
      const unsent = await photos().unsentUuids();
      if (unsent.length) await photos().push(unsent[whole(unsent.length)]);
    },
    () => photos().synchronizeP(),
    async () => (app = await device.restart()),
    async () => {
      const kind = FAULTS[whole(FAULTS.length)];
      // To a question for one row, and to a deletion, these are the back end's word that it is gone.
      const match = kind === 404 || kind === 422 ? 'PATCH' : '';
      backend.faults.add({ kind, match, after: whole(3), times: 1 + whole(2) });
    },
  ];
  for (let step = 0; step < length; step++) await actions[whole(actions.length)]().catch(() => undefined);

  backend.faults.clear();
  app = await device.restart();
  await photos().synchronizeP();
  const [files, transfer] = [app.get(Files), app.get(AttachmentTransfer)];
  const here = (await photos().findLocalP({})).map(async ({ uuid, meta, file_path }) => {
    return `${uuid} ${meta} ${await files.readText(file_path!)}`;
  });
  const there = backend.data.rows('attachments').map(async ({ uuid, ...row }) => {
    return `${uuid} ${JSON.stringify(row['meta'])} ${await files.readText(await transfer.download(uuid))}`;
  });
  const result = [(await Promise.all(here)).sort(), (await Promise.all(there)).sort()] as [string[], string[]];
  await device.end();
  return result;
}

it('leaves the same photos with the same bytes on both sides, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  let photos = 0;
  for (let seed = 1; seed <= 30; seed++) {
    const [here, there] = await live(seed, 30);
    expect(here, `seed ${seed}`).toEqual(there);
    photos += here.length;
  }
  expect(photos).toBeGreaterThan(30);
}, 60_000);
