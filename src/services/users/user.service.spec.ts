/*
 * Checks who counts as somebody's team, and who is offered as a colleague, against a simulated
 * back end and a device of its own for each test. `beforeEach` logs in before it takes the
 * service, because the services come from the injector that the login returns. Some tests write
 * people straight into the local table; the last two change them in the back end and read them
 * through `MyUserService`. The logged user has the id 1013.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { SENT } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import type { User } from '../../database/entities/users/user';
import { MyUserService } from './my-user.service';
import { HAS_NOT_LEFT, UserService } from './user.service';

let backend: Backend;
let device: Device;
let app: Injector;
let users: UserService;

beforeEach(async () => {
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.sfa');
  users = app.get(UserService);
});
afterEach(() => device.end());

/** Pairs of a user and his manager. */
async function team(...people: [number, number | null][]): Promise<void> {
  // Names run against the ids: 2 becomes "Name 98" and 3 "Name 97", so a list by name has 3 before
  // 2 and cannot be mistaken for one by id.
  await users.upsertLocalP(
    people.map(([id, manager_id]) => record('users', { id, manager_id, fullname: `Name ${100 - id}` })),
  );
}
/**
 * The id is enough, as the methods under test read nothing else of the user.
 */
const of = (id: number) => ({ id }) as User;

it.each<[string, [number, number | null][], number, number[], number[]]>([
  ['nobody', [[2, 1]], 2, [], []],
  ['two reports with one each', [[2, 1], [3, 1], [4, 2], [5, 3], [6, null]], 1, [2, 3, 4, 5], [3, 2]], // prettier-ignore
  ['a director who reports to himself', [[1, 1], [2, 1], [3, 2]], 1, [1, 2], [2, 1]], // prettier-ignore
  ['managers who report to each other', [[1, 3], [2, 1], [3, 2]], 1, [2, 3, 1], [3, 2, 1]], // prettier-ignore
])('finds the team under %s', async (_case, people, user, tree, managers) => {
  await team(...people);
  expect((await users.getMinionsTree({ user: of(user) })).map(({ id }) => id)).toEqual(tree);
  // The user moves to the end even if the tree holds him: `[1, 2]` for user 1 becomes `[2, 1]`.
  expect(await users.getTeamIds(of(user))).toEqual([...tree.filter((id) => id !== user), user]);
  expect((await users.getTeamManagerList(of(user))).map(({ id }) => id)).toEqual(managers);
});

// User 4 reports to 3 alone, so he drops out of the tree together with the deleted 3.
it('counts no deleted user among the reports', async () => {
  await team([2, 1013], [3, 1013], [4, 3]);
  await users.softDeleteLocalP((await users.findLocalP({ id: 3 }))[0]);
  expect((await users.getMinionList()).map(({ id }) => id)).toEqual([2]);
  expect(await users.getUsersMinionIds(of(1013))).toEqual([2]);
});

it('tells who has left from those of whom nothing is known', async () => {
  // 1 is active, 0 has left and null is unknown. `is not` keeps the null, which a plain `<>` in
  // SQL would drop.
  const people = [[1, 1], [2, 0], [3, null]].map(([id, is_active]) => ({ id, is_active })); // prettier-ignore
  await users.upsertLocalP(people.map((row) => record('users', row)));
  const offered = await users.findLocalWhereP({ condition: 'AND', rules: [HAS_NOT_LEFT] });
  expect(offered.map(({ id }) => id).sort()).toEqual([1, 3]);
});

it('takes a colleague for gone who has left the company, though his account is still active', async () => {
  const colleague = backend.data.rows('users').find(({ id }) => id === 1014)!;
  const offered = async () => {
    await app.get(MyUserService).synchronizeOneWayP();
    return (await users.findLocalWhereP({ condition: 'AND', rules: [HAS_NOT_LEFT] })).some(({ id }) => id === 1014);
  };
  // Without this first read the last expectation would also hold if the colleague had never been
  // stored.
  expect(await offered()).toBe(true);
  backend.data.change('users', colleague.uuid, { left_norvelle: 1 });
  expect(await offered()).toBe(false);
});

it('brings the people of a manager abroad who joins the team, though nothing was changed of them', async () => {
  const abroad = (id: number, manager_id: number | null) =>
    record('users', { id, manager_id, uuid: `user-${id}`, country_id: 9, ...SENT }) as { uuid: string };
  backend.data.load('users', [...backend.data.rows('users'), abroad(2, null), abroad(3, 2)]);
  const colleagues = app.get(MyUserService);
  const known = async () => {
    await colleagues.synchronizeOneWayP();
    return (await colleagues.findLocalP({ country_id: 9 })).map(({ id }) => id).sort();
  };
  expect(await known()).toEqual([]);
  // Changes the row of user 2 alone. Two reads pass before the result counts: 3 reports to 2, and
  // his own row stays as it was.
  backend.data.change('users', 'user-2', { manager_id: 1013 });
  await known();
  expect(await known()).toEqual([2, 3]);
});
