/*
 * Checks rows that are made on the device as 'mine' and that the back end stores under a uuid of
 * its own. `start` builds the back end and the device, and a `beforeEach` then adds the new row,
 * so that `push` has something to send. Some tests replace `backend.fetch` to lose an answer or to
 * let something happen before it arrives, then compare the rows here with those there. Throughout,
 * a row must be neither doubled nor lost when its uuid changes.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { ReadyUser } from '../../dev-server/ready-users';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { ViewUpdateService, type RenewedRow } from '../database/view-update.service';
import { UserSectionService } from './specifications/user-section.service';
import { modelType } from './system/model-type';
import { VisitAttendeeService, type VisitPerson } from './visits/visit-attendee.service';
import { attendeeChanges } from './visits/visit-people';

const PERSON = 2003;
const ATTENDEE = {
  targetable_type: modelType('Visit'),
  targetable_uuid: 'v',
  attendable_type: modelType('User'),
  attendable_id: PERSON,
  attendee_type_id: 1,
};

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => undefined));
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

async function start(username: ReadyUser): Promise<void> {
  backend = createBackend({ empty: true });
  // Makes the back end give sent rows another uuid than the device did; without it 'mine' would
  // stay and there would be nothing to renew.
  backend.faults.add({ kind: 'own-uuids' });
  backend.data.insert('users', record('users', { uuid: 'sam', username: 'sam' }));
  const { id } = backend.data.insert('visits', record('visits', { uuid: 'v' }));
  device = new Device(backend);
  app = await device.logIn(username);
  await keepHere(app, 'visits', [{ id, uuid: 'v' }]);
}

describe.each([
  { username: 'rep.sfa', type: VisitAttendeeService, row: ATTENDEE },
  { username: 'rep.quorvane', type: VisitAttendeeService, row: ATTENDEE },
  { username: 'coatings.quorvane', type: UserSectionService, row: { user_id: 1, section_id: 5 } },
] as const)('$type.name of $username, new as "mine" and with another uuid there', ({ username, type, row }) => {
  const service = () => app.get<VisitAttendeeService>(type as never);
  const there = () => backend.data.rows(service().getTableName());
  const shown = async () => (await service().findLocalP()).map(({ uuid }) => uuid);

  /** Sends the row. It arrives, and its answer does not. */
  async function pushInVain(): Promise<void> {
    const { fetch } = backend;
    // The real `fetch` runs first, so the row is stored before the error hides its answer.
    // Requests other than POST get their answers as usual.
    backend.fetch = async (request) => {
      const answer = await fetch(request);
      if (request.method === 'POST') throw new Error('The answer got lost.');
      return answer;
    };
    await expect(service().push('mine')).rejects.toMatchObject({ status: -1 });
    backend.fetch = fetch;
  }

  beforeEach(async () => {
    await start(username);
    await service().upsertLocalP({ ...record(service().getTableName(), row), uuid: 'mine' });
  });

  it('goes on under that uuid, of which screens hear', async () => {
    const renewed: RenewedRow[] = [];
    app.get(ViewUpdateService).renewed$.subscribe((each) => renewed.push(each));
    await service().push('mine');
    const [{ uuid }] = there();
    // Three things at once: the back end's uuid differs, the device shows the row under that one
    // alone, and screens got a single event that leads from 'mine' to it.
    expect([uuid === 'mine', await shown(), renewed]).toEqual([false, [uuid], [{ before: 'mine', now: uuid }]]);
    expect(await service().unsentUuids()).toEqual([]);
  });

  // With a read in between, the device has met the row under its other uuid while 'mine' still
  // waits to be sent; the push must end with one row in either case.
  it.each([false, true])('is not made twice after a lost answer, whether it was read since: %s', async (isRead) => {
    await pushInVain();
    if (isRead) await service().synchronizeOneWayP();
    await service().push('mine');
    expect(await shown()).toEqual(there().map(({ uuid }) => uuid));
    expect(there()).toHaveLength(1);
    expect(await service().unsentUuids()).toEqual([]);
  });

  it('is gone there as well when it was removed after a lost answer', async () => {
    await pushInVain();
    // The device has no answer that says the row arrived, yet the removal must still reach the
    // back end when 'mine' is pushed.
    await service().deleteP((await service().findOneLocalP({ uuid: 'mine' }))!);
    await service().push('mine');
    expect([await service().findLocalP({}), there()]).toEqual([[], []]);
  });
});

describe('somebody who takes part in a visit', () => {
  let attendees: VisitAttendeeService;
  const types = (rows: readonly object[]) => rows.map((row) => Reflect.get(row, 'attendee_type_id') as number);

  beforeEach(async () => {
    await start('rep.sfa');
    attendees = app.get(VisitAttendeeService);
    await attendees.upsertLocalP({ ...record('attendees', ATTENDEE), uuid: 'mine' });
  });

  /** Runs it as soon as the new attendee has arrived, before the answer. */
  function meanwhile(run: () => Promise<unknown>): void {
    const { fetch } = backend;
    backend.fetch = async (request) => {
      const answer = await fetch(request);
      if (request.method !== 'POST') return answer;
      // Put back before `run`, so that requests made in it go straight through and do not trigger
      // it again.
      backend.fetch = fetch;
      await run();
      return answer;
    };
  }

  // The row starts with type 1; each case sets another number or removes the row, and the last
  // column lists the types expected on both sides.
  it.each<[string, (read: () => Promise<string>) => Promise<unknown>, number[]]>([
    ['the new row', () => attendees.upsertLocalP({ uuid: 'mine', attendee_type_id: 2 }), [2]],
    ['its copy', async (read) => attendees.upsertLocalP({ uuid: await read(), attendee_type_id: 3 }), [3]],
    [
      'the new row after it was read as another',
      async (read) => {
        await read();
        await attendees.upsertLocalP({ uuid: 'mine', attendee_type_id: 4 });
      },
      [4],
    ],
    ['its copy, which is removed', async (read) => attendees.deleteP(record('attendees', { uuid: await read() }) as never), []], // prettier-ignore
  ])('keeps what is changed while he is sent: %s', async (_, edit, left) => {
    const read = async () => {
      await attendees.synchronizeOneWayP();
      return backend.data.rows('attendees')[0].uuid;
    };
    meanwhile(() => edit(read));
    await attendees.push('mine');
    // An edit made during the push may still be unsent after it. The uuids are asked for afresh,
    // since the row may no longer be called 'mine'.
    for (const uuid of await attendees.unsentUuids()) await attendees.push(uuid);
    expect([types(await attendees.findLocalP()), types(backend.data.rows('attendees'))]).toEqual([left, left]);
    expect(await attendees.unsentUuids()).toEqual([]);
  });

  it.each<[string, (shown: VisitPerson) => Promise<unknown>]>([
    ['by himself', (shown) => attendees.leaveOut(shown)],
    [
      'with other changes',
      async (shown) => attendees.upsertLocalP(attendeeChanges([shown], [], await attendees.findPeople(['v']))),
    ],
  ])('can be taken out of it although he was shown under his first uuid: %s', async (_, takeOut) => {
    // Taken before the push, so `shown` still carries the uuid 'mine' when the person is taken
    // out, as on a screen that was not refreshed.
    const [shown] = await attendees.findPeople(['v']);
    await attendees.push('mine');
    await takeOut(shown);
    expect(await attendees.findPeople(['v'])).toEqual([]);
  });
});
