import { Hono } from 'hono';
import { html } from 'hono/html';

/** In place of the online viewer of office files: a page that names the file and offers it. */
export function officeViewer(): Hono {
  return new Hono().get('/op/view.aspx', (c) => {
    const file = c.req.query('src') ?? '';
    // It shares the address of the app and must not count as a page of it.
    c.header('Content-Security-Policy', "default-src 'none'; sandbox allow-downloads allow-popups");
    return c.html(
      html`<!doctype html>
        <html lang="en">
          <meta charset="utf-8" />
          <title>Office viewer</title>
          <h1>Office viewer</h1>
          <p><a href="${file}" target="_blank" rel="noopener">${file}</a></p>
        </html>`,
    );
  });
}
