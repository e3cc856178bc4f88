/*
 * Answers with the signed-in user's row, plus a fixed list of system set ids.
 */
import { Hono } from 'hono';
import type { SignedIn } from './signed-in';

/** The caller's own record. */
export function whoAmI(): Hono<SignedIn> {
  return new Hono<SignedIn>().get('/whoami', (c) => c.json({ data: { ...c.get('user'), system_set_ids: ['1', '2'] } }));
}
