import { Hono } from 'hono';
import type { SignedIn } from './login';
import type { ReadyUser } from './ready-users';
import { PERMISSIONS } from './seed/permissions';

/** The caller's own record: only here it comes with what he may do. */
export function whoAmI(): Hono<SignedIn> {
  return new Hono<SignedIn>().get('/whoami', (c) => {
    const user = c.get('user');
    const permissions = { data: PERMISSIONS[user['username'] as ReadyUser] };
    return c.json({ data: { ...user, permissions, system_set_ids: ['1', '2'], timezone: 'Europe/Amsterdam' } });
  });
}
