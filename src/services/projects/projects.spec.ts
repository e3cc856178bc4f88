/*
 * Runs the two project services one after the other against an empty back end and counts the
 * projects on the device after each run. The order matters: the first run brings the project of
 * the open specification, the second adds the other one of the country.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { ProjectByCountryService } from './project-by-country.service';
import { ProjectService } from './project.service';

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.quorvane');
});
afterEach(() => device.end());

it('are read for specifications and for the country, each by its own date', async () => {
  const { country_id } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  const [specified] = [1, 2].map(() => backend.data.insert('projects', record('projects', { country_id })));
  // The second specification is closed, so its project is not asked for and the first count is 1.
  await keepHere(app, 'specifications', [
    { id: 1, project_id: specified.id, is_open: 1 },
    { id: 2, project_id: 2, is_open: 0 },
  ]);
  const count = async () => (await localTable(app, 'projects').find({})).length;
  await app.get(ProjectService).synchronizeOneWayP();
  expect(await count()).toBe(1);
  await app.get(ProjectByCountryService).synchronizeOneWayP();
  expect(await count()).toBe(2);
  // Not again within minutes.
  backend.data.insert('projects', record('projects', { country_id }));
  // A third project now exists, but the pause from `minTimeBetweenSync` has not passed, so the
  // count stays 2.
  await app.get(ProjectByCountryService).synchronizeOneWayP();
  expect(await count()).toBe(2);
});
