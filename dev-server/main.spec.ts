/*
 * Runs the real server as a child process and talks to it over HTTP, to cover what calls to the
 * backend alone cannot: static files, headers and cut connections. The tests share one server,
 * whose address is known only after its first line of output. The last test leaves the clock moved
 * and a row added, so tests that depend on either belong before it.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';

describe('the server', () => {
  const folder = mkdtempSync(join(tmpdir(), 'app-'));
  let server: ChildProcess;
  let address: string;

  beforeAll(async () => {
    writeFileSync(join(folder, 'index.html'), '<app-root></app-root>');
    // An empty file will do, as only its status and content type are checked.
    writeFileSync(join(folder, 'sqlite3.wasm'), '');
    server = spawn(process.execPath, ['--import', 'tsx', 'dev-server/main.ts', '--port', '0', '--static', folder], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    // The server prints its port once it listens, so this line also tells that requests can begin.
    const line = await new Promise<string>((resolve) => createInterface(server.stdout!).once('line', resolve));
    address = `http://127.0.0.1:${JSON.parse(line).port}`;
  });

  afterAll(() => {
    server.kill();
    rmSync(folder, { recursive: true });
  });

  // A path without a file, such as "/accounts/5", gets the page of the app, while a missing script
  // must stay a 404 and not turn into HTML.
  it.each([
    ['/', 200, 'text/html'],
    ['/accounts/5', 200, 'text/html'],
    ['/sqlite3.wasm', 200, 'application/wasm'],
    ['/missing.js', 404, 'text/plain'],
    ['/backends/distribution/sfa/ios/qa/latest-version.json', 200, 'application/json'],
    ['/backends/map/maps/place/52.1,5.1', 200, 'text/html'],
    ['/backends/api/api/accounts', 401, 'application/json'],
  ])('answers %s with %i and %s', async (path, status, type) => {
    const answer = await fetch(address + path);
    expect([answer.status, answer.headers.get('Content-Type')?.split(';')[0]]).toEqual([status, type]);
  });

  it('lets no browser keep a page whose files the next build takes away', async () => {
    expect((await fetch(`${address}/accounts/5`)).headers.get('Cache-Control')).toBe('no-cache');
  });

  it('takes faults, time and rows from a journey, and cuts the connection when told to', async () => {
    const control = async (method: string, path: string, body?: object) =>
      (await fetch(`${address}/backends/control${path}`, { method, body: JSON.stringify(body) })).json();
    await control('PUT', '', { kind: 'offline', match: 'whoami' });
    await expect(fetch(`${address}/backends/api/api/whoami`)).rejects.toThrow('fetch failed');
    await control('PUT', '', { kind: 'timeout' });
    // This fault sends no answer at all, so the client has to give up by itself, here after 200
    // ms.
    const silent = fetch(`${address}/backends/api/api/whoami`, { signal: AbortSignal.timeout(200) });
    await expect(silent).rejects.toThrow('timeout');
    expect(await control('DELETE', '')).toMatchObject({ faults: [], met: { offline: 1, timeout: 1 } });

    // 86,400 seconds are one day; a row written afterwards must carry the date of the moved clock.
    const { now } = await control('POST', '/clock', { seconds: 86_400 });
    const row = await control('POST', '/rows/addresses', { type_id: 230001, uuid: 'u1' });
    expect(row.updated_at.slice(0, 10)).toBe(now.slice(0, 10));
    expect((await control('PATCH', '/rows/addresses/u1', { city: 'Gent' })).city).toBe('Gent');
  });
});
