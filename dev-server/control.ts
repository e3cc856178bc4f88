import { Hono } from 'hono';
import type { Backend } from './backend-parts';
import type { Fault } from './faults';
import { decisions } from './decisions';
import { Refusal } from './refusal';
import { body } from './body';

/** For journeys in a browser: faults, the clock, the rows as a colleague on the server changes them, and new versions. */
export function control(backend: Backend): Hono {
  const { faults, clock, data, log, refused } = backend;
  const app = new Hono();
  const state = () => ({ faults: faults.list(), met: Object.fromEntries(faults.met), now: clock.text() });

  app.get('/', (c) => c.json(state()));
  app.put('/', async (c) => {
    const rules = [await c.req.json().catch(() => null)].flat() as Fault[];
    faults.clear();
    for (const rule of rules) faults.add(rule);
    return c.json(state());
  });
  app.delete('/', (c) => {
    faults.clear();
    refused.clear();
    return c.json(state());
  });

  app.post('/clock', async (c) => {
    clock.move(Number((await body(c.req))['seconds']) || 0);
    return c.json(state());
  });
  app.get('/log', (c) => c.json(log));
  // Those with the values of the address: `?specification_id=7`.
  app.get('/rows/:table', (c) => {
    const wanted = Object.entries(c.req.query());
    const rows = data.rows(c.req.param('table'));
    return c.json(rows.filter((row) => wanted.every(([name, value]) => String(row[name]) === value)));
  });
  app.get('/rows/:table/:uuid', (c) => {
    const row = data.row(c.req.param('table'), c.req.param('uuid'));
    if (!row) throw new Refusal(404, 'There is no such row.');
    return c.json(row);
  });
  app.post('/rows/:table', async (c) => c.json(data.insert(c.req.param('table'), await body(c.req)), 201));
  app.patch('/rows/:table/:uuid', async (c) =>
    c.json(data.change(c.req.param('table'), c.req.param('uuid'), await body(c.req))),
  );
  app.delete('/rows/:table/:uuid', (c) => {
    data.remove(c.req.param('table'), c.req.param('uuid'));
    return c.body(null, 204);
  });
  app.route('/', decisions(data));
  app.put('/app-version', async (c) => {
    backend.latestVersion = String((await body(c.req))['version']);
    return c.body(null, 204);
  });
  app.put('/refused/:uuid', (c) => {
    refused.add(c.req.param('uuid'));
    return c.body(null, 204);
  });
  return app;
}
