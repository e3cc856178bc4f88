import { describe, expect, it } from 'vitest';
import { createBackend } from './backend';
import { callerOf } from './caller';
import { READY_PASSWORD, READY_USERS, type ReadyUser } from './ready-users';

describe('login', () => {
  const backend = createBackend({ empty: true });
  const send = (method: string, path: string, body?: BodyInit, headers = {}) =>
    backend.fetch(new Request(`http://localhost/backends${path}`, { method, body, headers }));
  const login = (username: string, password: string) =>
    send('POST', '/auth/auth/login', JSON.stringify({ username, password }));

  it.each(READY_USERS.map(({ username }) => username))(
    'lets %s in, with the permissions of one edition',
    async (username) => {
      const token = (await (await login(username, READY_PASSWORD)).json())['norvelle-jwt'];
      const answer = await send('GET', '/api/api/whoami', undefined, { Authorization: `Bearer ${token}` });
      const { data } = await answer.json();
      expect(data).toMatchObject({ username, timezone: 'Europe/Amsterdam', roles: { data: [expect.any(String)] } });
      const editions = data.permissions.data.filter((name: string) => name.startsWith('login_'));
      expect(editions).toEqual([username.endsWith('.sfa') ? 'login_pellix_sfa_app' : 'login_quorvane_app']);
    },
  );

  it('refuses wrong names, passwords and tokens', async () => {
    const statuses = [
      await login('rep.sfa', 'demo'),
      await login('ellen.claes', READY_PASSWORD),
      await send('GET', '/api/api/accounts'),
      await send('GET', '/api/api/whoami', undefined, { Authorization: 'Bearer a.b.c' }),
      await send('POST', '/log/log', '{}'),
    ].map(({ status }) => status);
    expect(statuses).toEqual([401, 401, 401, 401, 401]);
  });

  it('signs in with a click on the page of the single sign-on, and forgets who came before', async () => {
    const page = await send('GET', '/auth/auth/login/azure');
    expect(await page.text()).toContain('value="rep.sfa"');
    expect(page.headers.get('Set-Cookie')).toMatch(/^norvelle-jwt-public=;/);
    const signedIn = await send('POST', '/auth/auth/login/azure', new URLSearchParams({ username: 'rep.sfa' }));
    const token = /^norvelle-jwt-public=([^;]+)/.exec(signedIn.headers.get('Set-Cookie')!)![1];
    const { data } = await (
      await send('GET', '/api/api/whoami', undefined, { Authorization: `Bearer ${token}` })
    ).json();
    expect(data.username).toBe('rep.sfa');
  });

  it('gives each user the accounts that are his to see', async () => {
    const seeded = createBackend();
    const count = async (username: ReadyUser, path: string) =>
      (await callerOf(seeded, username)(`GET ${path}`)).body.meta.pagination.total;
    expect(await count('rep.quorvane', 'mobile-app/my-accounts')).toBe(2040);
    // His own, those that he works on, and those handed to him for now.
    expect(await count('rep.sfa', 'mobile-app/my-accounts')).toBe(420 + 60 + 20);
    expect(await count('manager.quorvane', 'mobile-app/account-stores')).toBeGreaterThan(2000);
  });
});
