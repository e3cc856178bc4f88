/*
 * Follows an entry from the call through the kept entries and the console to the gateway, where a
 * spy stands in for the sender. `setUp` builds a new logger in which nobody is logged in. A test
 * that expects something at the gateway must call `logIn` first, since nothing is sent without a
 * token. `sent` gives the bodies that reached the spy as parsed JSON. The console is replaced
 * during each test, which keeps it quiet and lets the tests count its warnings.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { AppInformation } from '../platform/app-information';
import { DeviceInformation } from '../platform/device-information';
import { KeyValueStore } from '../platform/key-value-store';
import { NetworkState } from '../platform/network-state';
import { clock } from './clock';
import { environment } from './environment';
import { LOG_SENDER, LoggerService } from './logger.service';

const device = { platform: 'android', model: 'M1', identifier: 'id-1', osVersion: '14', isVirtual: false };

/**
 * Version and details are functions, so that a test can let them answer differently or reject.
 */
function setUp({ version = async () => 'sfa-4.2.0', details = async () => device } = {}) {
  const send = vi.fn(async (_url: string, _request: RequestInit): Promise<unknown> => undefined);
  const injector = createInjector([
    ...platformProviders(),
    { provide: LOG_SENDER, useValue: send },
    { provide: AppInformation, useValue: { version } },
    { provide: DeviceInformation, useValue: { details } },
  ]);
  const store = injector.get(KeyValueStore);
  // Writes the two records that the logger reads: the token decides whether an entry is sent, the
  // user gives it a name.
  const logIn = async () => {
    await store.set('authentication.token', { token_type: 'Bearer', access_token: 'abc' });
    await store.set('authentication.user', { username: 'jane', uuid: 'u-1' });
  };
  const sent = () => send.mock.calls.map(([, request]) => JSON.parse(String(request.body)));
  return { logger: injector.get(LoggerService), network: injector.get(NetworkState), send, sent, logIn };
}

describe('LoggerService', () => {
  const print = vi.fn();
  const warn = vi.fn();

  beforeEach(() => {
    vi.spyOn(console, 'log').mockImplementation(print);
    vi.spyOn(console, 'warn').mockImplementation(warn);
  });
  afterEach(() => {
    vi.restoreAllMocks();
    // `print` and `warn` are shared by all tests here, so their calls must be forgotten, or a
    // later count of warnings would include earlier ones.
    vi.resetAllMocks();
  });

  it('keeps the last 200 entries', async () => {
    const { logger } = setUp();
    // No `await` is needed: an entry is stored before the first asynchronous step of the logger.
    // With 201 entries and room for 200, only "entry 1" drops out.
    for (let number = 1; number <= 201; number++) void logger.info(`entry ${number}`);
    const entries = logger.getLogger();
    expect([entries.length, entries[0].message, entries.at(-1)?.message]).toEqual([200, 'entry 2', 'entry 201']);
  });

  // The columns are title, arguments, expected message and expected parameters. An empty text or a
  // number in second place is dropped and leaves null, while a lone number is kept as `{ thing: 42
  // }`.
  it.each<[string, unknown[], string, unknown]>([
    ['a text', ['text'], 'text', null],
    ['a text and parameters', ['text', { a: 1 }], 'text', { a: 1 }],
    ['parameters and a text', [{ a: 1 }, 'text'], 'text', { a: 1 }],
    ['a text and an empty one', ['text', ''], 'text', null],
    ['a text and a number', ['text', 7], 'text', null],
    ['only parameters', [{ a: 1 }], 'Object logged', { a: 1 }],
    ['a number', [42], 'Unknown thing logged', { thing: 42 }],
  ])('reads %s', (_, given, message, params) => {
    const { logger } = setUp();
    void logger.debug(given[0], given[1]);
    expect(logger.getLogger()).toMatchObject([{ message, params }]);
  });

  it('shows time, parameters and state of an entry', () => {
    // Months count from zero, so this is 4 March, and 15:05:09 becomes 3:05:09 PM in the entry.
    const time = new Date(2024, 2, 4, 15, 5, 9);
    vi.spyOn(clock, 'now').mockReturnValue(+time);
    const { logger } = setUp();
    void logger.error('Broken', { a: 1 });
    void logger.info('Fine');
    const [broken, fine] = logger.getLogger();
    expect([broken.info, broken.levelName, broken.isCollapsed]).toEqual(['3:05:09 PM - Broken', 'error', false]);
    // The type of null is "object", so missing parameters go through `JSON.stringify` and show as
    // the text "null". Only an error starts unfolded.
    expect([broken.paramInfo, fine.paramInfo, fine.isCollapsed]).toEqual(['{\n    "a": 1\n}', 'null', true]);
  });

  it('lets no secret into ring, console or gateway, and leaves what it was given', async () => {
    const { logger, logIn, sent } = setUp();
    // Without a login `sent()` would be empty, and the search for the secret there would prove
    // nothing.
    await logIn();
    const cause = Object.assign(new Error('refused'), { Token: 's3cret' });
    const given = {
      Password: 's3cret',
      steps: [{ headers: { AUTHORIZATION: 's3cret' } }, { 'norvelle-jwt': 's3cret', kept: 'yes' }],
      nested: new Map([['access_token', 's3cret']]),
      headers: { 'set-cookie': 'jwt=s3cret' },
      failed: 'https://example.org/attachments/s3cret/download',
      cause,
      user: { uuid: 'u-1', username: 'jane', phone: 's3cret' },
      self: null as unknown,
    };
    // An object that contains itself would make `JSON.stringify` throw, so the logger has to
    // replace the loop before it sends.
    given.self = given;
    await logger.info('Login', given);
    const [{ params }] = logger.getLogger();
    for (const place of [params, print.mock.calls, sent()]) expect(JSON.stringify(place)).not.toContain('s3cret');
    expect(params).toMatchObject({
      Password: '',
      steps: [{}, { 'norvelle-jwt': '', kept: 'yes' }],
      cause: { message: 'refused' },
      user: { uuid: 'u-1', username: 'jane' },
      self: '[Circular]',
    });
    // Blanking has to work on a copy: the caller still needs the password, and the loop must still
    // lead to the same object.
    expect([given.Password, cause.Token, given.self]).toEqual(['s3cret', 's3cret', given]);
  });

  // Each row hides the identifier of a file somewhere else: in an address, in JSON within a text,
  // in a list, beside a model name or in a path on the device.
  it.each([
    { url: 'https://api.example/attachments/FILE', body: '{"id":7,"uuid":"FILE"}' },
    { template: 'https://api.example/attachments/rackspace/FILE/download' },
    { answers: [{ answer: '["FILE"]' }, { answer: ['FILE'] }] },
    { job: '{"payload":"{\\"table\\":\\"attachments\\",\\"uuid\\":\\"FILE\\"}"}' },
    { model: 'Attachment', uuid: ['FILE'] },
    { mail: { to: 'a@b.example', report_uuid: 'FILE' } },
    { error: "'readFile' failed because file at '/data/user/0/sales/files/FILE_k3j2' does not exist." },
  ])('logs nothing that opens a document or a photo: %j', async (entry) => {
    // The identifiers differ in the last digit alone. The one ending in 1 replaces FILE, the one
    // ending in 2 belongs to the visit, so a search for the first cannot find the second.
    const [file, record] = [1, 2].map((digit) => `5e0c0000-0000-4000-8000-00000000000${digit}`);
    const { logger } = setUp();
    // Replacing in the JSON text also reaches nested texts. The search heeds case, so `readFile`
    // in the last row keeps its name.
    await logger.info('Sent', { ...JSON.parse(JSON.stringify(entry).replaceAll('FILE', file)), visit: { record } });
    expect(JSON.stringify(logger.getLogger())).not.toContain(file);
  });

  it('sends the entry with its origin, without waiting for the answer', async () => {
    const { logger, logIn, send, sent } = setUp();
    await logIn();
    // This promise never settles; if `warn` waited for the answer, the test would run into its
    // time limit.
    send.mockReturnValue(new Promise(() => undefined));
    const params = { section: 'test' };
    const id = await logger.warn('Careful', params);
    // A 32-bit number has at most eight hexadecimal digits, and shorter ones are padded with
    // zeros.
    expect(id).toMatch(/^[0-9a-f]{8}$/);
    expect(send.mock.calls[0][0]).toBe(`${environment.apploggw.baseUrl}/log`);
    expect(send.mock.calls[0][1].headers).toMatchObject({ Authorization: 'Bearer abc' });
    expect(sent()).toEqual([
      {
        name: 'pellix-sfa-talu',
        level: 'warn',
        environment: 'qa',
        message: 'Careful',
        params: {
          section: 'test',
          username: 'jane',
          app_version: 'sfa-4.2.0',
          device_platform: 'android',
          device_model: 'M1',
          device_uuid: 'id-1',
          device_version: '14',
          log_id: id,
        },
      },
    ]);
    // User, device and `log_id` are added to the record for the gateway only; the kept entry has
    // just what the caller gave.
    expect(logger.getLogger()[0].params).toEqual(params);
  });

  it('sends one entry at a time, so that a silent gateway takes one connection', async () => {
    const { logger, logIn, send, sent } = setUp();
    await logIn();
    // The `!` is needed because TypeScript cannot see that the promise below assigns `fail` at
    // once.
    let fail!: (reason: Error) => void;
    // Holds the first request open; later calls fall back to the spy's own implementation and
    // succeed.
    send.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
    for (const message of ['first', 'second', 'third']) await logger.info(message);
    expect(send).toHaveBeenCalledOnce();
    fail(new Error('No answer in time'));
    // The waiting entries go out only after the failure has been handled, so the check is repeated
    // until all three have arrived in order.
    await vi.waitFor(() => expect(sent().map(({ message }) => message)).toEqual(['first', 'second', 'third']));
  });

  it('says "dev" on an emulator and "UNKNOWN" for a missing version', async () => {
    const details = async () => ({ ...device, isVirtual: true });
    const { logger, logIn, sent } = setUp({ version: async () => '', details });
    await logIn();
    await logger.info('Hello');
    expect(sent()).toMatchObject([{ environment: 'dev', params: { app_version: 'UNKNOWN' } }]);
    expect(warn).toHaveBeenCalledWith('No version found');
  });

  it('sends nothing without a token or a network, and a failure only reaches the console', async () => {
    const { logger, network, logIn, send } = setUp();
    await logger.info('Nobody is logged in');
    expect(warn).toHaveBeenCalledExactlyOnceWith('No token found, cannot remote log');
    await logIn();
    // Being offline is noticed before the token is read, so this entry adds no warning.
    (network as { online: boolean }).online = false;
    await logger.info('Offline');
    expect(send).not.toHaveBeenCalled();
    (network as { online: boolean }).online = true;
    send.mockRejectedValue(new Error('unreachable'));
    expect(await logger.info('Online')).toHaveLength(8);
    // `info` does not wait for the sending, so the rejection may reach the console a moment later.
    await Promise.resolve();
    // One warning for the missing token and one for the failed request.
    expect(warn).toHaveBeenCalledTimes(2);
    expect(logger.getLogger()).toHaveLength(3);
  });

  it('never fails its caller', async () => {
    // The login matters: without a token the logger would return before it asks for the device,
    // and the rejection would never happen.
    const { logger, logIn } = setUp({ details: () => Promise.reject(new Error('no device')) });
    await logIn();
    const unreadable = {
      // Fails on reading, so that copying the parameters meets an error; the entry must be kept
      // all the same.
      get field(): never {
        throw new Error('closed');
      },
    };
    expect(await logger.info('Odd', unreadable)).toHaveLength(8);
    expect(logger.getLogger()).toHaveLength(1);
  });
});
