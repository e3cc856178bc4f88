import { resolve } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

/**
 * The built app. Whoever opens a path without a file wants one of the app's own routes, which may have dots, and gets its
 * page; a file that the page asks for stays missing.
 */
export function staticFiles(folder: string): Hono {
  const root = resolve(folder);
  const app = new Hono();
  // After a new build a page from the browser's memory would ask for files that are gone.
  app.use(async (c, next) => {
    await next();
    c.res.headers.set('Cache-Control', 'no-cache');
  });
  app.use(serveStatic({ root }));
  app.get('*', (c, next) => {
    const isFile = /\.\w+$/.test(c.req.path) && !c.req.header('accept')?.includes('text/html');
    return isFile ? next() : serveStatic({ root, path: 'index.html' })(c, next);
  });
  return app;
}
