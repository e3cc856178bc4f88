import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { ReadyUser } from '../../../dev-server/ready-users';
import { Device } from '../../../testing/device';
import { clock } from '../../core/clock';
import { User, UserBusinessArea } from '../../database/entities/users/user';
import { HttpFailure } from '../../platform/native-http';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { SyncDates } from '../../sync/sync-dates.service';
import { StandardListService } from './standard-list.service';

const DAY = 24 * 60 * 60 * 1000;
const start = Date.UTC(2024, 4, 1, 10);

let now: number;
let backend: Backend;
let device: Device;
let app: Injector;
let lists: StandardListService;

beforeEach(() => {
  now = start;
  vi.spyOn(clock, 'now').mockImplementation(() => now);
  backend = createBackend({ empty: true });
  device = new Device(backend);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

async function logIn(username: ReadyUser): Promise<void> {
  app = await device.logIn(username);
  lists = app.get(StandardListService);
}
const types = async () => new Set((await lists.findLocalP({})).map(({ type }) => type));
const dates = () => app.get(SyncDates).latest('std_list_item');

it('stores the lists of projects for who manages them without specifications', async () => {
  await logIn('coatings.quorvane');
  await lists.synchronizeOneWayP();
  expect(await types()).toContain('SelectionProjectStatus');
  expect(await types()).not.toContain('SelectionSpecificationTypes');
});

it('stores the lists of the user, with those of cases for coatings', async () => {
  await logIn('rep.quorvane');
  await lists.synchronizeOneWayP();
  expect([...(await types())]).toEqual(
    expect.arrayContaining(['SelectionCountries', 'SelectionOpportunityPhase', 'SelectionCaseInternalStatus']),
  );
  expect(await types()).not.toContain('SelectionDirectOrderSendStatus');
  expect(await lists.findOneLocalP({ id: 350003 })).toMatchObject({ uuid: '350003', type: 'SelectionVisitsStatus' });
  // Machines are for decorative paints.
  const symptoms = await lists.findLocalStdListP('SelectionCaseSymptomLevel1');
  expect(symptoms.map(({ value }) => value)).toEqual(['Product', 'Delivery', 'Invoice']);
  const [{ parent_stdlist_item_uuid: parent }] = await lists.findLocalStdListP('SelectionCaseSymptomLevel2');
  expect(parent).toBe(symptoms[0].uuid);
});

it('leaves out only the items of cases whose rules cannot be read', async () => {
  const { fetch } = backend;
  const broken = ['{"matches":["a","b"]}', 'no JSON'].map((conditions, i) => ({
    id: `broken${i}`,
    name: '',
    conditions,
  }));
  backend.fetch = async (request) => {
    const answer = await fetch(request);
    if (!request.url.includes('stdlists')) return answer;
    const { data } = (await answer.json()) as { data: { name: string; items: object[] }[] };
    for (const { name, items } of data) if (name === 'case_symptom_level_1') items.unshift(...broken);
    return Response.json(data);
  };
  await logIn('rep.quorvane');
  await lists.synchronizeOneWayP();
  const symptoms = await lists.findLocalStdListP('SelectionCaseSymptomLevel1');
  expect(symptoms.map(({ value }) => value)).toEqual(['Product', 'Delivery', 'Invoice']);
  expect(await types()).toContain('SelectionCountries');
});

it('reads again after a day', async () => {
  await logIn('rep.sfa');
  await lists.synchronizeOneWayP();
  expect([...(await types())].filter((type) => type.startsWith('SelectionCase'))).toEqual([]);
  const requests = vi.spyOn(backend, 'fetch');
  now = start + DAY - 1000;
  await lists.synchronizeOneWayP();
  expect(requests).not.toHaveBeenCalled();
  now = start + DAY;
  await lists.synchronizeOneWayP();
  expect(requests).toHaveBeenCalledOnce();
});

it('brings the lists of new rights at once', async () => {
  await logIn('deco.quorvane');
  await lists.synchronizeOneWayP();
  expect(await types()).not.toContain('SelectionOpportunityPhase');
  const users = app.get(AuthenticatedUserService);
  const user = new User((await users.getAuthenticatedUserP())!);
  await users.setAuthenticatedUserP(Object.assign(user, { business_area: UserBusinessArea.COATINGS }));
  await lists.synchronizeOneWayP();
  expect(await types()).toContain('SelectionOpportunityPhase');
});

it.each([
  ['a login page answers', 'rep.sfa', { kind: 'html' }],
  ['the lists of cases cannot be read', 'rep.quorvane', { kind: 500, match: 'stdlists' }],
] as const)('stays due when %s', async (_case, username, fault) => {
  await logIn(username);
  backend.faults.add(fault);
  await expect(lists.synchronizeOneWayP()).rejects.toBeInstanceOf(HttpFailure);
  expect(await dates()).toBeNull();
});

it('goes without lists while the user has no roles, and brings them as soon as he has', async () => {
  await logIn('rep.sfa');
  const users = app.get(AuthenticatedUserService);
  const user = await users.getAuthenticatedUserP();
  await users.setAuthenticatedUserP(new User({ ...user, roles: null }));
  await lists.synchronizeOneWayP();
  expect(await types()).toEqual(new Set());
  await users.setAuthenticatedUserP(new User({ ...user }));
  await lists.synchronizeOneWayP();
  expect(await types()).toContain('SelectionCountries');
});

it('knows the country of the user by its name', async () => {
  await logIn('rep.sfa');
  const users = app.get(AuthenticatedUserService);
  await users.setAuthenticatedUserP(new User({ ...(await users.getAuthenticatedUserP()), country_id: 75 }));
  await lists.upsertLocalP([
    { id: 75, uuid: '75', type: 'SelectionCountries', value: 'France' },
    { id: 152, uuid: '152', type: 'SelectionCountries', value: 'Netherlands' },
    { id: 75, uuid: '3', type: 'SelectionLanguages', value: 'Dutch' },
  ]);
  expect(await lists.isFromCountry('Netherlands', 'France')).toBe(true);
  expect(await lists.isFromCountry('Netherlands', 'Dutch')).toBe(false);
});
