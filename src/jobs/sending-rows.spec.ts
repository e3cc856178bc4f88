import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { UserSectionService } from '../services/specifications/user-section.service';

let backend: Backend;
let device: Device;
let app: Injector;
/** Happens before the back end answers the next change. */
let meanwhile: (() => Promise<unknown>) | undefined;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device({
    ...backend,
    fetch: async (request) => {
      const edit = request.method === 'GET' ? undefined : meanwhile;
      if (edit) meanwhile = undefined;
      await edit?.();
      return backend.fetch(request);
    },
  });
  app = await device.logIn('specifier.quorvane');
});
afterEach(() => {
  vi.restoreAllMocks();
  return device.end();
});

it('keeps a mark that its user sets again while its removal travels, and sends it anew', async () => {
  const marks = app.get(UserSectionService);
  const section = { id: 7 };
  await marks.toggle(section);
  await marks.pushAll();
  await marks.toggle(section);
  meanwhile = () => marks.toggle(section);
  await marks.pushAll();

  const here = await marks.findLocalP();
  expect(here).toHaveLength(1);
  expect(await marks.unsentUuids()).toEqual([]);
  expect(backend.data.rows('user_section').map(({ uuid }) => uuid)).toEqual([here[0].uuid]);
});
