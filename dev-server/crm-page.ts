import { Hono } from 'hono';
import { html } from 'hono/html';
import type { BackendData } from './data';

/** The page that the CRM web application shows of an account. */
export function accountPage(data: BackendData): Hono {
  return new Hono().get('/account/:uuid', (c) => {
    const account = data.row('accounts', c.req.param('uuid'));
    if (!account) return c.notFound();
    const name = account['name'] as string;
    return c.html(
      html`<!doctype html>
        <html lang="en">
          <meta charset="utf-8" />
          <title>${name}</title>
          <h1>${name}</h1>
          <p>Customer ${account['sap_id'] as string}</p>
        </html>`,
    );
  });
}
