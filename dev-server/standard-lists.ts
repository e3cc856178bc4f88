import { Hono } from 'hono';
import type { SignedIn } from './signed-in';
import { CASE_LISTS } from './seed/case-lists';
import { STANDARD_LISTS } from './seed/standard-lists';
import { whereFilter } from './where-filter';

/** The selection lists of the mobile API, all at once: each caller picks what he needs. */
export function standardLists(): Hono<SignedIn> {
  const data = STANDARD_LISTS.map(({ type, items }) => ({
    name: type,
    options: Object.fromEntries(items.map(({ id, value }) => [id, value])),
  }));
  return new Hono<SignedIn>().get('/standard-list-options', (c) => c.json({ data }));
}

/** The selection lists of the case-management back end. */
export function caseLists(): Hono<SignedIn> {
  return new Hono<SignedIn>().get('/stdlists', (c) =>
    c.json({ data: CASE_LISTS.filter(whereFilter(c.req.query('filter'))) }),
  );
}
