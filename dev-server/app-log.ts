import { Hono } from 'hono';
import type { Backend } from './backend-parts';
import type { SignedIn } from './signed-in';
import { body } from './body';

const KEPT = 1000;

/** Takes the log entries of the apps and keeps the last ones. */
export function appLog({ log }: Backend): Hono<SignedIn> {
  return new Hono<SignedIn>().post('/log', async (c) => {
    log.push(await body(c.req));
    if (log.length > KEPT) log.splice(0, log.length - KEPT);
    return c.body(null, 204);
  });
}
