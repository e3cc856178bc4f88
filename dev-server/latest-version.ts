import { Hono } from 'hono';
import type { Backend } from './backend-parts';

/** The distribution site: one folder for each edition and platform, with a folder "qa" of its own below. */
export function latestVersion(backend: Backend): Hono {
  return new Hono().get('/:edition{sfa|qvn}/:platform{ios|android}/:file{(?:qa/)?latest-version\\.json}', (c) => {
    const prefix = c.req.param('edition') === 'sfa' ? 'sfa-' : '';
    return c.json({ version: `${prefix}${backend.latestVersion}` });
  });
}
