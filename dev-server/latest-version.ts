import { Hono } from 'hono';
import { html } from 'hono/html';
import type { Backend } from './backend-parts';

const FOLDER = '/:edition{sfa|qvn}/:platform{ios|android}';

/** The distribution site: one folder for each edition and platform, with a folder "qa" of its own below. */
export function latestVersion(backend: Backend): Hono {
  const app = new Hono();
  for (const folder of [FOLDER, `${FOLDER}/qa`]) {
    app.get(folder, (c) =>
      c.html(
        html`<!doctype html>
          <html lang="en">
            <meta charset="utf-8" />
            <title>Download</title>
            <h1>Version ${backend.latestVersion}</h1>
            <p>Here a device finds the app for ${c.req.param('platform')}.</p>
          </html>`,
      ),
    );
    app.get(`${folder}/latest-version.json`, (c) => {
      const prefix = c.req.param('edition') === 'sfa' ? 'sfa-' : '';
      return c.json({ version: `${prefix}${backend.latestVersion}` });
    });
  }
  return app;
}
