/*
 * Follows saved records from `SavedRecordsService.send` through the job queue to the back end, on
 * a device whose time moves only when a test moves it. The tests cover who gets a job at all, what
 * happens when a job cannot be stored, and whose change wins when a colleague edits the same
 * record. `workOffline` serves several of them: it saves without a network, reconnects and lets
 * time pass until the queue is empty. The user matters in each test, since the full
 * synchronisation of one sends contacts and that of the other does not.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { Timers } from '../core/timers';
import { CaseService } from '../services/cases/case.service';
import { AccountContactService } from '../services/contacts/account-contact.service';
import { TaskService } from '../services/tasks/task.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { registerJobHandlers } from './register-job-handlers';
import { SavedRecordsService } from './saved-records.service';
import { SynchronizationService } from './synchronization.service';
import { UnsentRowsService } from './unsent-rows.service';

const WAITS = 'with the synchronisation';

let timers: VirtualTimers;
let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // The clock, the back end and the timers of the app all read this one time, so the times of
  // changes on both sides can be compared.
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ empty: true, now: () => timers.now });
  device = new Device(backend, [{ provide: Timers, useValue: timers }]);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

// `withoutStep` decides here: a contact that a step of the user's synchronisation reports as
// unsent needs no job, while one without such a step gets its own.
it.each([
  // His full synchronisation reads before it sends, so that a later change of a colleague wins.
  ['rep.quorvane', 0],
  // His leaves contacts out.
  ['deco.quorvane', 1],
])('%s gets %i jobs for a saved contact, also when the app looks for what it forgot', async (user, jobs) => {
  const app = await device.logIn(user);
  const { uuid } = await app.get(AccountContactService).upsertLocalP(record('contacts', { account_id: 1 }));
  await app.get(SavedRecordsService).send({ table: 'contacts', uuid }, WAITS);
  // This must neither add a second job for the one user nor a first one for the other.
  await app.get(SynchronizationService).sendWhatWasLeft();
  const queued = await app.get(JobQueueService).getPendingJobs();
  expect(queued.map(({ payload_value }) => payload_value.eventParams?.['uuid'])).toEqual(Array(jobs).fill(uuid));
  // It waits in either case.
  expect(await app.get(UnsentRowsService).count()).toBe(1);
});

/** The jobs are stored while the device is offline, and it comes back. */
async function workOffline(work: (app: Injector) => Promise<void>): Promise<Injector> {
  const app = await device.logIn('deco.quorvane');
  // The handlers are registered before the queue starts, so that a stored job finds its service.
  registerJobHandlers(app);
  await app.get(JobQueueService).boot();
  device.network.online = false;
  await work(app);
  device.network.online = true;
  // Each attempt moves the time on by 200 seconds, so that jobs waiting for another try come up,
  // until no job is left in the table.
  await vi.waitFor(async () => {
    await timers.advance(200_000);
    expect(await app.get(JobQueueService).findLocalP({})).toEqual([]);
  });
  return app;
}

it('sends tasks and cases of a user whose full synchronisation has neither, and keeps an open case in sight', async () => {
  let opened = '';
  const app = await workOffline(async (offline) => {
    const task = await offline.get(TaskService).upsertLocalP(record('tasks', { subject: 'Call', taskable_id: 1 }));
    const created = await offline.get(CaseService).upsertLocalP(record('cases', { summary: 'Leak', account_id: 1 }));
    // Kept as a screen would keep it that opened the case before it was sent.
    opened = created.uuid;
    const saved = [
      { table: 'tasks', uuid: task.uuid },
      { table: 'cases', uuid: opened },
    ];
    // One call may mix tables: `withoutStep` goes through them one by one.
    await offline.get(SavedRecordsService).send(saved, WAITS);
    // The case arrives, and nobody here hears of it.
    backend.faults.add({ kind: 'answer-lost', match: 'POST cases', times: 1 });
  });
  expect(backend.data.rows('tasks')).toMatchObject([{ subject: 'Call' }]);
  expect(backend.data.rows('cases')).toMatchObject([{ summary: 'Leak' }]);
  const [{ id, uuid }] = backend.data.rows('cases');
  // The back end has given the case another uuid. The one that was opened must still lead to the
  // row, which now carries the id and uuid from there.
  expect(uuid).not.toBe(opened);
  expect(await app.get(CaseService).findOneLocalP({ uuid: opened })).toMatchObject({ id, uuid });
});

it('queues the job of a saved record again that could not be stored, also when nothing else is queued', async () => {
  const save = async (app: Injector, subject: string) => {
    const { uuid } = await app.get(TaskService).upsertLocalP(record('tasks', { subject, taskable_id: 1 }));
    await app.get(SavedRecordsService).send({ table: 'tasks', uuid }, 'at once');
  };
  // Only the next call is refused; those after it reach the real method again.
  const refuse = (app: Injector) =>
    vi.spyOn(app.get(JobQueueService), 'dispatchSingleEntitySyncBatch').mockRejectedValueOnce(new Error('No room'));
  const expectThere = (subjects: string[], milliseconds: number) =>
    vi.waitFor(async () => {
      await timers.advance(milliseconds);
      expect(backend.data.rows('tasks').map(({ subject }) => subject)).toEqual(subjects);
    });
  const app = await workOffline(async (offline) => {
    // "Call" is refused and kept in memory, while "Write" gets its job. That is why "Write"
    // arrives first, although it was saved later.
    refuse(offline);
    await save(offline, 'Call');
    await save(offline, 'Write');
  });
  await expectThere(['Write', 'Call'], 1000);
  refuse(app);
  await save(app, 'Ask');
  // No other job is there to finish and empty the queue, so the timer has to bring this one. It is
  // set to 120 000 ms, which two steps of 60 000 reach.
  await expectThere(['Write', 'Call', 'Ask'], 60_000);
});

it('tries jobs that cannot be stored once in two minutes, however many there are', async () => {
  const app = await device.logIn('rep.quorvane');
  const stored = vi
    .spyOn(app.get(JobQueueService), 'dispatchSingleEntitySyncBatch')
    .mockRejectedValue(new Error('No room'));
  // `at once` queues without looking for the rows, so made-up uuids will do. Only the first
  // refusal sets a timer; the other two, 10 and 20 seconds later, join its round.
  for (const uuid of ['a', 'b', 'c']) {
    await app.get(SavedRecordsService).send({ table: 'tasks', uuid }, 'at once');
    await timers.advance(10_000);
  }
  stored.mockClear();
  await timers.advance(5 * 120_000);
  // Counted from the first refusal, the 600 seconds run from 30 to 630. The rounds come at 120,
  // 240, 360, 480 and 600, each with three calls, which makes 15.
  expect(stored).toHaveBeenCalledTimes(5 * 3);
});

it('lets a later change of a colleague win over an edit that leaves by a job, and an earlier one lose', async () => {
  const contact = (id: number) => ({ id, uuid: `c${id}`, account_id: 1, phone: 'old' });
  for (const id of [1, 2]) backend.data.load('contacts', [record('contacts', contact(id)) as { uuid: string }]);
  const app = await workOffline(async (offline) => {
    await keepHere(offline, 'contacts', [contact(1), contact(2)]);
    // Every change comes a minute after the one before, so no two have the same time.
    const change = async (uuid: string) => {
      timers.now += 60_000;
      await offline.get(AccountContactService).upsertLocalP({ uuid, phone: 'mine' });
      await offline.get(SavedRecordsService).send({ table: 'contacts', uuid }, WAITS);
    };
    const colleague = (uuid: string) => {
      timers.now += 60_000;
      backend.data.change('contacts', uuid, { phone: "a colleague's" });
    };
    // For `c1` the colleague is a minute later and wins. For `c2` the order is reversed, and the
    // edit made here wins, although both edits leave only after the device is back online.
    await change('c1');
    colleague('c1');
    colleague('c2');
    await change('c2');
  });
  const phones = ["a colleague's", 'mine'];
  expect(['c1', 'c2'].map((uuid) => backend.data.row('contacts', uuid)!['phone'])).toEqual(phones);
  // Both sides have to agree: the edit that lost is replaced here as well.
  expect((await app.get(AccountContactService).findLocalP()).map(({ phone }) => phone)).toEqual(phones);
});
