import { readFile } from 'node:fs/promises';
import { Hono } from 'hono';
import { html } from 'hono/html';
import { mapTile } from './picture';

/**
 * In place of the map services: a script with as much of its interface as the app uses, plain squares of a street map,
 * and a page for each place.
 */
export function mapService(): Hono {
  const app = new Hono();
  app.get('/api', async (c) => {
    const script = await readFile(new URL('./map-script.js', import.meta.url), 'utf8');
    const callback = (c.req.query('callback') ?? '').replace(/\W/g, '');
    // The frame of the map has no origin of its own, and the server in front lets only the app's pages in.
    const headers = { 'Content-Type': 'text/javascript', 'Cross-Origin-Resource-Policy': 'cross-origin' };
    return c.body(`${script}\nwindow.${callback}();`, 200, headers);
  });
  app.get('/tiles/:zoom/:x/:y', (c) => c.body(mapTile(), 200, { 'Content-Type': 'image/png' }));
  app.get('/maps/place/:place', (c) => {
    const place = c.req.param('place');
    return c.html(
      html`<!doctype html>
        <html lang="en">
          <meta charset="utf-8" />
          <title>${place}</title>
          <h1>${place}</h1>
        </html>`,
    );
  });
  return app;
}
