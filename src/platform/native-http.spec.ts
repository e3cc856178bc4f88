import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders, type FakeNetworkState, type MemoryFiles } from '../../testing/platform';
import { Files } from './files';
import { HttpFailure, NativeHttp } from './native-http';
import { NetworkState } from './network-state';

let server: Server;
let base: string;
let http: NativeHttp;
let files: MemoryFiles;
let network: FakeNetworkState;

async function bodyOf(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  return Buffer.concat(chunks).toString('latin1');
}

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const path = request.url?.split('?')[0];
    if (path === '/echo') {
      const { method, url, headers } = request;
      response.setHeader('X-Next-Page', '2');
      response.end(JSON.stringify({ method, url, type: headers['content-type'], body: await bodyOf(request) }));
    } else if (path === '/refused') response.writeHead(422).end('{"message":"taken"}');
    else if (path === '/html') response.end('<html>Sign in</html>');
    else if (path === '/cut-off') {
      response.writeHead(200, { 'Content-Length': 1000 });
      response.write('{"data":[', () => response.destroy());
    } else if (path === '/half') response.writeHead(200).write('{"data":[');
    // Every other path gets no answer at all.
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});

afterAll(() => {
  server.closeAllConnections();
  server.close();
});

beforeEach(() => {
  const injector = createInjector(platformProviders());
  http = injector.get(NativeHttp);
  files = injector.get(Files) as unknown as MemoryFiles;
  network = injector.get(NetworkState) as unknown as FakeNetworkState;
});

const failureOf = (work: Promise<unknown>): Promise<HttpFailure> =>
  work.then(
    () => expect.fail('The request did not fail'),
    (failure) => failure,
  );

describe('requests', () => {
  it('sends parameters and a JSON body, and gives the answer as text with lower-case headers', async () => {
    const answer = await http.send({
      method: 'POST',
      url: `${base}/echo?page=1`,
      params: { query: 'a & b' },
      body: { name: 'Zoë' },
    });
    expect(answer).toMatchObject({ status: 200, headers: { 'x-next-page': '2' } });
    const seen = JSON.parse(answer.data);
    expect(seen).toMatchObject({ method: 'POST', url: '/echo?page=1&query=a+%26+b', type: 'application/json' });
    expect(JSON.parse(Buffer.from(seen.body, 'latin1').toString())).toEqual({ name: 'Zoë' });
  });

  it('hands HTML over as it came, for the caller to judge', async () => {
    expect((await http.send({ method: 'GET', url: `${base}/html` })).data).toBe('<html>Sign in</html>');
  });

  it('rejects a refused request with its status and text', async () => {
    const failure = await failureOf(http.send({ method: 'PATCH', url: `${base}/refused`, body: {} }));
    expect(failure).toBeInstanceOf(HttpFailure);
    expect(failure).toMatchObject({ status: 422, error: '{"message":"taken"}', url: `${base}/refused` });
  });

  it.each([
    ['no answer comes in time', '/silent'],
    ['the answer stops half-way', '/half'],
    ['the connection breaks within the answer', '/cut-off'],
  ])('fails with status -1 when %s', async (_case, path) => {
    const failure = await failureOf(http.send({ method: 'GET', url: base + path, seconds: 0.2 }));
    expect(failure).toMatchObject({ name: 'HttpFailure', status: -1, error: expect.stringMatching(/./) });
  });

  it('fails with status -1 when nobody listens, and at once while the network is switched off', async () => {
    expect(await failureOf(http.send({ method: 'GET', url: 'http://127.0.0.1:1' }))).toMatchObject({ status: -1 });
    network.online = false;
    expect(await failureOf(http.send({ method: 'GET', url: `${base}/html` }))).toMatchObject({ status: -1 });
    network.online = true;
    expect((await http.send({ method: 'GET', url: `${base}/html` })).status).toBe(200);
  });
});

it('neither sends nor fails once it is closed', async () => {
  network.online = false;
  http.close();
  const ended = vi.fn();
  for (const work of [http.send({ method: 'GET', url: base }), http.download({ url: base, path: 'file' })])
    work.then(ended, ended);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(ended).not.toHaveBeenCalled();
});

describe('transfers', () => {
  it('uploads a file with its name, type and fields', async () => {
    await files.write('photo.png', new Uint8Array([1, 2, 3]));
    const { data } = await http.upload({
      url: `${base}/echo`,
      path: 'photo.png',
      name: 'front.png',
      type: 'image/png',
      fields: { entity: 'Survey' },
    });
    const { body, type } = JSON.parse(data);
    expect(type).toMatch(/^multipart\/form-data; boundary=/);
    expect(body).toContain('name="entity"\r\n\r\nSurvey');
    expect(body).toMatch(/name="file"; filename="front.png"\r\nContent-Type: image\/png\r\n\r\n\x01\x02\x03/);
  });

  it('downloads into a file and tells the progress', async () => {
    const steps: number[] = [];
    await http.download({ url: `${base}/html`, path: 'page.html', progress: (bytes) => steps.push(bytes) });
    expect(await files.readText('page.html')).toBe('<html>Sign in</html>');
    expect(steps.at(-1)).toBe(20);
  });

  it.each([
    ['/refused', 422],
    ['/cut-off', -1],
  ])('keeps the earlier file when the download of %s fails', async (path, status) => {
    await files.writeText('kept.txt', 'earlier');
    expect(await failureOf(http.download({ url: base + path, path: 'kept.txt' }))).toMatchObject({ status });
    expect(await files.readText('kept.txt')).toBe('earlier');
  });
});
