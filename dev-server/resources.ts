/*
 * Builds a Hono app that answers list, single-row, create, update and delete requests by resource
 * name, all against one `BackendData`. The handlers resolve the name through `known` first or
 * right after reading the body, and an unknown name ends the request with a 404 refusal. Lists
 * come from one shared `Lists`, single rows straight from `data`, and creates and updates meet in
 * `write`, which also gets the signed-in user from the context.
 */
import { Hono } from 'hono';
import type { Backend } from './backend-parts';
import type { BackendData } from './data';
import { body } from './body';
import { parseIncludes, withIncludes } from './includes';
import { Lists } from './list';
import type { SignedIn } from './signed-in';
import { readPath, type ReadPath } from './read-paths';
import { Refusal } from './refusal';
import { write } from './writes';

/** The mobile API's own rules for every resource: one list, one row, create or update, delete. */
export function resources(backend: Pick<Backend, 'data' | 'refused'>): Hono<SignedIn> {
  const { data } = backend;
  const lists = new Lists(data);
  const app = new Hono<SignedIn>();

  // Has to be registered before `/:resource/:uuid`. Hono tries routes in the order they were
  // added, so `/mobile-app/x` would otherwise be taken for row `x` of a resource called
  // `mobile-app`.
  app.get('/mobile-app/:name', (c) => {
    const path = `mobile-app/${c.req.param('name')}`;
    return c.json(lists.page(path, known(path, data), c.get('user'), new URL(c.req.url).searchParams));
  });
  app.get('/:resource', (c) => {
    const path = c.req.param('resource');
    return c.json(lists.page(path, known(path, data), c.get('user'), new URL(c.req.url).searchParams));
  });
  app.get('/:resource/:uuid', (c) => {
    const table = data.table(known(c.req.param('resource'), data).table);
    const row = data.existing(table.name, c.req.param('uuid'));
    return c.json({ data: withIncludes(row, parseIncludes(c.req.query('include') ?? ''), table, data) });
  });
  // A request whose answer was lost is sent again, so a known uuid is no error here.
  app.post('/:resource', async (c) => {
    const values = await body(c.req);
    const { table } = known(c.req.param('resource'), data);
    // The uuid comes from the body here and may be absent, while PATCH takes it from the path.
    return c.json({ data: write(backend, table, values['uuid'] as string | undefined, values, c.get('user')) }, 201);
  });
  app.patch('/:resource/:uuid', async (c) => {
    const { table } = known(c.req.param('resource'), data);
    return c.json({ data: write(backend, table, c.req.param('uuid'), await body(c.req), c.get('user')) });
  });
  app.delete('/:resource/:uuid', (c) => {
    data.remove(known(c.req.param('resource'), data).table, c.req.param('uuid'));
    return c.body(null, 204);
  });
  return app;
}

function known(path: string, data: BackendData): ReadPath {
  const found = readPath(path, data);
  if (!found) throw new Refusal(404, `There is no resource "${path}".`);
  return found;
}
