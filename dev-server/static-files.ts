import { resolve } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

/** The built app. Paths without a file are the app's own routes and get its page; a missing file stays missing. */
export function staticFiles(folder: string): Hono {
  const root = resolve(folder);
  const app = new Hono();
  app.use(serveStatic({ root }));
  app.get('*', (c, next) => (/\.\w+$/.test(c.req.path) ? next() : serveStatic({ root, path: 'index.html' })(c, next)));
  return app;
}
