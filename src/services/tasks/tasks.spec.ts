import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { TaskStatus } from '../../database/entities/tasks/task';
import { SyncDates } from '../../sync/sync-dates.service';
import { modelType } from '../system/model-type';
import { TaskService } from './task.service';

const [ACCOUNT, VISIT] = [modelType('Account'), modelType('Visit')];

let backend: Backend;
let device: Device;
let app: Injector;
let tasks: TaskService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.quorvane');
  tasks = app.get(TaskService);
  await keepHere(app, 'accounts', [{ id: 1, name: 'Painter' }]);
  await keepHere(app, 'visits', [{ id: 1 }, { id: 2 }]);
});
afterEach(() => device.end());

it('are those of the accounts and of the visits here, whose ids may be the same', async () => {
  const add = (taskable_type: string, taskable_id: number) =>
    backend.data.insert('tasks', record('tasks', { taskable_type, taskable_id, status_id: TaskStatus.PLANNED }));
  add(ACCOUNT, 1);
  add(ACCOUNT, 2);
  add(VISIT, 1);
  add(VISIT, 2);
  const links = async () =>
    (await tasks.findLocalP()).map((task) => [task.taskable_type === VISIT ? 'visit' : 'account', task.taskable_id]);
  await tasks.synchronizeP();
  expect((await links()).sort()).toEqual([
    ['account', 1],
    ['visit', 1],
    ['visit', 2],
  ]);
  // The tasks of an account that comes later are older than the last read.
  await keepHere(app, 'accounts', [{ id: 2 }]);
  await tasks.synchronizeP();
  expect(await links()).toContainEqual(['account', 2]);
});

it('are finished here once they were finished elsewhere, also when all is read again; what is long done never comes', async () => {
  const ofAccount = { taskable_type: ACCOUNT, taskable_id: 1 };
  backend.data.insert('tasks', record('tasks', { ...ofAccount, uuid: 'open', status_id: TaskStatus.IN_PROGRESS }));
  backend.data.insert('tasks', record('tasks', { ...ofAccount, uuid: 'done', status_id: TaskStatus.COMPLETED }));
  await tasks.synchronizeP();
  expect(await tasks.findLocalP()).toMatchObject([{ uuid: 'open' }]);
  for (const status_id of [TaskStatus.COMPLETED, TaskStatus.IN_PROGRESS, TaskStatus.COMPLETED]) {
    backend.data.change('tasks', 'open', { status_id });
    await tasks.synchronizeP();
    expect(await tasks.findOneLocalP({ uuid: 'open' })).toMatchObject({ status_id });
    await app.get(SyncDates).write(tasks.modelStorageKey, app.get(SyncDates).initial);
  }
});

it('are listed by their due time, with the account or the visit that they belong to', async () => {
  const event = { eventable_id: 2, eventable_uuid: 'visits-2' };
  await keepHere(app, 'calendar_events', [
    { ...event, id: 8, subject: 'Before', deleted_at: '2024-05-01 10:00:00' },
    { ...event, id: 9, subject: 'Demonstration' },
  ]);
  await keepHere(app, 'tasks', [
    { id: 1, taskable_type: ACCOUNT, taskable_id: 1, due_datetime: '2024-05-02 10:00' },
    { id: 2, taskable_type: ACCOUNT, taskable_id: 1, due_datetime: '2024-05-01 10:00' },
    { id: 3, taskable_type: VISIT, taskable_id: 2 },
    { id: 4, taskable_type: VISIT, taskable_id: 1 },
  ]);
  const ofAccount = await tasks.findLocalTasks(1, ACCOUNT);
  expect(ofAccount).toMatchObject([{ id: 2, account_linked_name: 'Painter' }, { id: 1 }]);
  expect(await tasks.findLocalTasks(2, VISIT)).toMatchObject([{ id: 3, calendar_event_subject: 'Demonstration' }]);
});
