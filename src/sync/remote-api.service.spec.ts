import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { RemoteApi } from './remote-api.service';

const NONE = { count: 0, total: 0, current_page: 1, total_pages: 1 };
const ERROR = { code: 'E_UNAVAILABLE' };

let backend: Backend;
let device: Device;
let api: RemoteApi;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  api = (await device.logIn('rep.sfa')).get(RemoteApi);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

/** Has requests of accounts answered so, and with `isAll` each other one as well. */
function answerWith(text: string, isAll = false): void {
  const { fetch } = backend;
  backend.fetch = async (request) => (isAll || request.url.includes('/accounts') ? new Response(text) : fetch(request));
}

const outcomeOf = (answer: Promise<unknown>) => answer.catch(({ status }: { status: number }) => status);

it.each([
  ['a page without rows', { meta: { pagination: NONE } }, []],
  ['a page that leaves out rows that it counts', { meta: { pagination: { ...NONE, count: 3 } } }, -1],
  ['an error beside the pages', { meta: { pagination: NONE, error: ERROR } }, -1],
  ['an error in place of the pages', { meta: { error: ERROR } }, -1],
  ['an error', { error: ERROR }, -1],
  ['an empty record', {}, -1],
  ['silence', '', -1],
])('takes %s for an empty list only where it is one', async (_, answer, outcome) => {
  answerWith(answer && JSON.stringify(answer));
  expect(await outcomeOf(api.rows(api.url('accounts'), {}))).toEqual(outcome);
});

describe.each([
  ['only here', false],
  ['everywhere', true],
])('silence %s', (_, isAll) => {
  beforeEach(() => answerWith('', isAll));

  it('means that nothing is listed, or that a row was deleted, unless nothing else is answered either', async () => {
    const url = api.url('accounts');
    expect(await outcomeOf(api.listOrSilence(url, {}))).toEqual(isAll ? -1 : []);
    expect(await outcomeOf(api.delete(url, 'a'))).toBe(isAll ? -1 : undefined);
  });
});

it.each([
  ['another record', '{"deleted":true}', undefined],
  ['a word', 'OK', undefined],
  ['the page of a network', '<!doctype html><title>Login</title>', -1],
  ['an error', JSON.stringify({ error: ERROR }), 500],
])('a deletion answered with %s', async (_, text, outcome) => {
  answerWith(text);
  expect(await outcomeOf(api.delete(api.url('accounts'), 'a'))).toBe(outcome);
});
