import type { MiddlewareHandler } from 'hono';
import type { BackendData } from './data';
import { Refusal } from './refusal';
import type { Row } from './table';
import { usernameOf } from './tokens';

/** What a call behind the login knows of its caller. */
export interface SignedIn {
  Variables: { user: Row };
}

/** Lets only calls with a valid token pass. */
export function signedIn(data: BackendData): MiddlewareHandler<SignedIn> {
  return async (c, next) => {
    const token = /^Bearer (\S+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    const username = token && usernameOf(token);
    const user = username && data.table('users').where('username', username)[0];
    if (!user) throw new Refusal(401, 'Log in first.');
    c.set('user', user);
    await next();
  };
}
