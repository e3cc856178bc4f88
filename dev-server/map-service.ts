import { readFile } from 'node:fs/promises';
import { Hono } from 'hono';

/** In place of the map service: a script with as much of its interface as the app uses. */
export function mapService(): Hono {
  return new Hono().get('/api', async (c) => {
    const script = await readFile(new URL('./map-script.js', import.meta.url), 'utf8');
    const callback = (c.req.query('callback') ?? '').replace(/\W/g, '');
    return c.body(`${script}\nwindow.${callback}();`, 200, { 'Content-Type': 'text/javascript' });
  });
}
