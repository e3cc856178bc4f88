import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { callerOf } from '../../dev-server/caller';
import { READY_USERS, type ReadyUser } from '../../dev-server/ready-users';
import type { RowValues } from '../../dev-server/table';
import { RunningApp } from '../../testing/running-app';
import { VirtualTimers } from '../../testing/timers';
import { editTables, type Edit } from '../../testing/user-edits';
import { takePhotos } from '../../testing/user-photos';
import { rowThere, unsentRows, workOf } from '../../testing/user-work';
import { clock } from '../core/clock';
import { DatabaseService } from '../database/database.service';
import { ApprovalStepStatus } from '../database/entities/approvals/approval';
import { tableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import { MODEL_SERVICES } from '../services/model-services';
import { SavedRecordsService } from '../jobs/saved-records.service';
import { UnsentRowsService } from '../jobs/unsent-rows.service';

/** Steps of an approval are the back end's. What an approver decides is a journey of its own. */
const NOT_EDITED = ['approvals'];

/** When a row was written and sent is told by each device for itself. */
const MARKERS = ['synced_at', 'created_at', 'updated_at'];
/** Columns that do not travel. */
const KEPT_ON_DEVICE: Record<string, string[]> = {
  // Where the file is, and to which record here it belongs.
  attachments: [
    'owner_id',
    'remote_uuid',
    'related_model_uuid',
    'specification_id',
    'survey_uuid',
    'file_path',
    'title',
  ],
};
const notCompared = (table: string) => [...MARKERS, ...(KEPT_ON_DEVICE[table] ?? [])];

let timers: VirtualTimers;
let backend: Backend;
let apps: RunningApp[];
let refusals: string[];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ largestPortfolio: 20, now: () => timers.now });
  apps = [];
  refusals = [];
  await handOnAPlan();
  const { fetch } = backend;
  backend.fetch = async (request) => {
    const { method, url } = request;
    const answer = await fetch(request);
    if (method !== 'GET' && !answer.ok) refusals.push(`${method} ${url}: ${await answer.clone().text()}`);
    return answer;
  };
});
afterEach(async () => {
  await Promise.all(apps.map((app) => app.end()));
  vi.restoreAllMocks();
});

/** The second manager works with nothing but what the first one has handed on to him. */
async function handOnAPlan(): Promise<void> {
  const [manager, deputy] = ['stores-manager.quorvane', 'stores-deputy.quorvane'].map(
    (username) => backend.data.table('users').where('username', username)[0],
  );
  const steps = backend.data.table('approvals').where('approver_id', manager.id);
  const { uuid } = steps.find((step) => step['status_id'] === ApprovalStepStatus.PENDING)!;
  const decision = { status_id: ApprovalStepStatus.REASSIGNED, reassign_user_uuid: deputy.uuid };
  await callerOf(backend, 'stores-manager.quorvane')(`PATCH approvals/${uuid}`, decision);
}

/** The rows of a table as its columns hold them, by uuid; links have none. */
async function rowsOf(app: RunningApp, table: string): Promise<Record<string, RowValues>> {
  const info = tableInfo(entityClassOf(table).table);
  const columns = info.columns.filter(
    ({ name }) => !notCompared(table).includes(name) && !(info.generatedKey && name === info.key),
  );
  // Each device hides what has ended at a time of its own.
  const hidden = "iif(deleted_at IS NULL, NULL, 'hidden')";
  const names = columns.map(({ name }) => (name === 'deleted_at' ? hidden : `"${name}"`));
  const key = info.generatedKey ? `concat_ws(' ', ${names})` : 'uuid';
  const rows = await app.get(DatabaseService).rows({ sql: `SELECT ${[key, ...names]} FROM ${table}` });
  return Object.fromEntries(
    rows.map(([uuid, ...values]) => [uuid, Object.fromEntries(columns.map(({ name }, i) => [name, values[i]]))]),
  );
}

/** The values of an edit as they are there: a new row may have got another uuid. */
function valuesThere({ table, uuid, values }: Edit): RowValues[] {
  const names = Object.keys(values);
  if (backend.data.row(table, uuid)) return [rowThere(backend, table, uuid, names)!];
  const rows = backend.data.rows(table).map((row) => rowThere(backend, table, row.uuid, names)!);
  return rows.filter((row) => names.every((name) => row[name] === values[name]));
}

/** One of each edition and kind of planning is enough to see that the forms of the answers do not matter. */
const WITH_FEW_WORDS: ReadyUser[] = ['rep.quorvane', 'stores.quorvane', 'rep.sfa'];

it.each([
  ...READY_USERS.map(({ username }) => ({ username, answers: 'usual' })),
  ...WITH_FEW_WORDS.map((username) => ({ username, answers: 'shortest' })),
])('$username has the same rows as the back end with its $answers answers', async ({ username, answers }) => {
  if (answers === 'shortest') {
    backend.faults.add({ kind: 'own-uuids', match: 'POST' });
    backend.faults.add({ kind: 'terse' });
  }
  const logIn = async () => {
    const app = await RunningApp.logIn(backend, timers, username);
    apps.push(app);
    return app;
  };
  const app = await logIn();
  const { services, sent, byJob } = await workOf(app);
  const read = new Set<string>(services.map((name) => MODEL_SERVICES[name].table));

  const edits: Edit[] = [];
  const withoutNewRow = () => sent.filter((table) => !edits.some((edit) => edit.table === table && edit.isNew));
  // Some rows can only be made once the back end has numbered those that they belong to.
  for (let round = 1; round <= 2; round++) {
    await app.passTime(5000);
    const tables = withoutNewRow().filter((table) => ![...NOT_EDITED, 'attachments'].includes(table));
    const made = await editTables(app, tables);
    await app.get(SavedRecordsService).send(made, 'with the synchronisation');
    await app.passTime();
    for (const table of byJob) expect(await unsentRows(app, table), `${table} before the synchronisation`).toEqual([]);
    edits.push(...made);
    if (round === 2) edits.push(...(await takePhotos(app, services, sent)));
    await app.synchronise();
  }
  expect(refusals).toEqual([]);
  expect(withoutNewRow().filter((table) => read.has(table) && !NOT_EDITED.includes(table))).toEqual([]);

  for (const edit of edits) {
    const { table, values } = edit;
    // The back end makes a case of its own of each new one.
    if (table === 'cases') expect(backend.data.table(table).where('summary', values['summary'])).toHaveLength(1);
    else expect(valuesThere(edit), table).toEqual([values]);
  }
  for (const table of sent) {
    const here = await rowsOf(app, table);
    const there = Object.entries(here).map(([uuid, row]) => [uuid, rowThere(backend, table, uuid, Object.keys(row))]);
    expect(here, table).toEqual(Object.fromEntries(there));
    expect(await unsentRows(app, table), table).toEqual([]);
  }
  expect(await app.get(UnsentRowsService).count()).toBe(0);

  const second = await logIn();
  for (const table of read) {
    const [first, later] = [await rowsOf(app, table), await rowsOf(second, table)];
    // Of the photos of store visits a device gets only those that are needed there.
    if (table === 'attachments' && !services.includes('SurveyAnswerAttachmentService')) {
      expect(first).toMatchObject(later);
    } else expect(later, table).toEqual(first);
  }
});
