import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { FaultKind } from '../../../dev-server/faults';
import { Device } from '../../../testing/device';
import { keepHere, localTable, SENT } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { CaseInternalStatus } from '../../database/entities/cases/case';
import { refusedTables } from '../../sync/part-failures';
import { SynchronizationModalService } from '../../sync/synchronization-modal.service';
import { CaseService } from './case.service';

const { OPEN, CLOSED, DISMISSED } = CaseInternalStatus;

let backend: Backend;
let device: Device;
let app: Injector;
let cases: CaseService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.quorvane');
  cases = app.get(CaseService);
  await keepHere(app, 'accounts', [{ id: 1 }]);
});
afterEach(() => device.end());

const there = (id: number, values: object) =>
  backend.data.load('cases', [
    record('cases', { id, uuid: `cases-${id}`, ...SENT, account_id: 1, internal_status_sid: OPEN, ...values }) as {
      uuid: string;
    },
  ]);
const here = async () => (await localTable(app, 'cases').find({})).map((row) => Reflect.get(row, 'summary')).sort();
const onBackend = () => backend.data.rows('cases').map(({ summary }) => summary);
const create = (summary: string) =>
  cases.upsertLocalP({ account_id: 1, reporter_uuid: 'ann', summary, description: 'Again', contact_id: 7 });

it('keeps the open cases of all accounts here, and only these', async () => {
  await keepHere(
    app,
    'accounts',
    Array.from({ length: 119 }, (_, i) => ({ id: i + 2 })),
  );
  there(1, { summary: 'First' });
  there(2, { summary: 'Last', account_id: 120 });
  there(3, { summary: 'Elsewhere', account_id: 900 });
  there(4, { summary: 'Closed', internal_status_sid: CLOSED });
  await cases.synchronizeP();
  expect(await here()).toEqual(['First', 'Last']);

  there(1, { internal_status_sid: DISMISSED });
  there(2, { summary: 'Reworded', updated_at: '2024-05-02 10:00:00' });
  await cases.synchronizeP();
  expect(await here()).toEqual(['Reworded']);
  expect(onBackend()).toHaveLength(4);
});

describe('a new case', () => {
  it('is replaced by what the back end makes of it, and not sent again', async () => {
    const { uuid } = await create('Leak');
    const deleted = await create('Mistake');
    await cases.softDeleteLocalP(deleted);
    await cases.synchronizeP();
    await cases.synchronizeP();

    expect(backend.data.rows('cases')).toMatchObject([{ summary: 'Leak', contact_id: 7, internal_status_sid: OPEN }]);
    const [sent] = backend.data.rows('cases');
    const open = await cases.findLocalAccountCases(1);
    expect(open).toMatchObject([{ uuid: sent.uuid, id: sent.id, summary: 'Leak' }]);
    expect(sent.uuid).not.toBe(uuid);
  });

  it.each<[FaultKind, number]>([
    ['answer-lost', 1],
    ['timeout', 1],
    ['cut-off', 1],
    ['html', 0],
    ['not-processed', 0],
    ['offline', 0],
    [500, 0],
  ])('is there once after "%s", also when it was closed meanwhile', async (kind, arrived) => {
    // One of the same words was sent before, and an old one is closed.
    there(1, { summary: 'Leak', description: 'Again', reporter_uuid: 'ann', internal_status_sid: CLOSED });
    await create('Leak');
    await cases.synchronizeP();
    await create('Leak');
    backend.faults.add({ kind, match: 'POST cases', times: 1 });
    await cases.synchronizeP().catch(() => undefined);
    expect(onBackend()).toHaveLength(2 + arrived);
    const last = backend.data.rows('cases').at(-1)!;
    if (arrived) backend.data.change('cases', last.uuid, { internal_status_sid: CLOSED });

    await cases.synchronizeP();
    expect(onBackend()).toHaveLength(3);
    expect(await here()).toEqual(arrived ? ['Leak'] : ['Leak', 'Leak']);
  });

  it('is found again after a run that broke off', async () => {
    await create('Leak');
    await create('Crack');
    backend.faults.add({ kind: 'timeout', match: 'POST cases', times: 1 });
    await expect(cases.synchronizeP()).rejects.toThrow();
    backend.faults.add({ kind: 'offline', match: 'POST cases', times: 1 });
    await expect(cases.synchronizeP()).rejects.toThrow();
    await cases.synchronizeP();
    expect([...onBackend()].sort()).toEqual(['Crack', 'Leak']);
    expect(await here()).toEqual(['Crack', 'Leak']);
  });

  it('that is refused stays, is told, and does not keep the others here', async () => {
    const { uuid } = await create('Refused');
    await create('Taken');
    backend.faults.add({ kind: 422, match: 'POST cases', times: 2 });
    const refusal: unknown = await cases.push(uuid).catch((error: unknown) => error);
    expect(refusedTables(refusal)).toEqual(['cases']);
    await cases.synchronizeP();
    expect(onBackend()).toHaveLength(1);
    expect(await here()).toEqual(['Refused', 'Taken']);
    expect(app.get(SynchronizationModalService).state.refusedTables).toEqual(['cases']);
    await cases.synchronizeP();
    expect(onBackend()).toHaveLength(2);
  });
});
