/*
 * Checks that each request method of the service hands the native client the expected request and
 * writes one log entry, with spies in place of both partners. `send` answers with an echo of the
 * address and `info` takes the entry. A new injector before each test gives a new service, so a
 * time limit set in one test does not reach the next. The cases cover the shape of a request, the
 * blanking of secrets in the log alone, the time limit, and the one failure that a deletion
 * forgives.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { HttpFailure, NativeHttp, type HttpRequest } from '../platform/native-http';
import { HttpNativeService } from './http-native.service';
import { LoggerService } from './logger.service';

const url = 'https://example.org/things';

describe('HttpNativeService', () => {
  const send = vi.fn(async (request: HttpRequest) => ({ status: 200, data: '{}', headers: {}, url: request.url }));
  const info = vi.fn(async (_message: string, _parameters: object) => 'log id');
  let http: HttpNativeService;

  beforeEach(() => {
    // Forgets the recorded calls only; the implementations of `send` and `info` stay in place.
    vi.clearAllMocks();
    const injector = createInjector([
      ...platformProviders(),
      { provide: NativeHttp, useValue: { send } },
      { provide: LoggerService, useValue: { info } },
    ]);
    http = injector.get(HttpNativeService);
  });

  // The second column is the name under which the log entry carries the content. It need not match
  // the request: a deletion logs `body` but sends `params`.
  it.each([
    ['GET', 'parameters', () => http.get(url, { page: '1' }, {}), { params: { page: '1' } }],
    ['POST', 'parameters', () => http.post(url, { page: '1' }), { body: { page: '1' } }],
    ['PUT', 'body', () => http.put(url, { page: '1' }), { body: { page: '1' } }],
    ['PATCH', 'body', () => http.patch(url, { page: '1' }), { body: { page: '1' } }],
    ['DELETE', 'body', () => http.delete(url, { page: '1' }), { params: { page: '1' } }],
  ])('sends and logs %s', async (method, member, request, content) => {
    await request();
    expect(send).toHaveBeenCalledWith({ method, url, headers: {}, seconds: 120, ...content });
    expect(info).toHaveBeenCalledExactlyOnceWith('HTTP Native request.', {
      section: 'Http-Native',
      url,
      method,
      headers: '{"Authorization":""}',
      [member]: '{"page":"1"}',
    });
  });

  it('logs no secret and sends all of them', async () => {
    const body = { username: 'jane', password: 's3cret', data: { access_token: 's3cret' } };
    const headers = { Authorization: 'Bearer s3cret', Accept: 'text/plain' };
    await http.post(url, body, headers);
    // These are JSON texts, so the order of members counts. `Authorization` stays first because
    // overwriting a member keeps its place.
    expect(info.mock.calls[0][1]).toMatchObject({
      headers: '{"Authorization":"","Accept":"text/plain"}',
      parameters: '{"username":"jane","password":"","data":{"access_token":""}}',
    });
    expect(send.mock.calls[0][0]).toMatchObject({ body, headers });
  });

  it('limits the time of the requests that follow', async () => {
    http.setRequestTimeout(30);
    await http.get(url);
    http.setRequestTimeout();
    await http.get(url);
    expect(send.mock.calls.map(([{ seconds }]) => seconds)).toEqual([30, 120]);
  });

  it('counts a deletion as done when the client only misses an answer', async () => {
    const missing = new HttpFailure(404, 'There is no such thing', url);
    send.mockRejectedValueOnce(new HttpFailure(-1, 'There was an error with the request: null', url));
    await expect(http.delete(url)).resolves.toBeUndefined();
    send.mockRejectedValueOnce(missing);
    await expect(http.delete(url)).rejects.toBe(missing);
    // The same failure that `delete` forgives still rejects a `get`.
    send.mockRejectedValueOnce(new HttpFailure(-1, 'There was an error with the request: null', url));
    await expect(http.get(url)).rejects.toMatchObject({ status: -1 });
  });
});
