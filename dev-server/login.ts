import { Hono } from 'hono';
import { html } from 'hono/html';
import { READY_PASSWORD, READY_USERS } from './ready-users';
import type { BackendData } from './data';
import { Refusal } from './refusal';
import { PEOPLE } from './seed/people';
import { body } from './body';
import { tokenFor } from './tokens';

const COOKIE = 'norvelle-jwt-public';
/** Whatever they are called by now: the office may have changed their user names. */
const READY = new Set(
  PEOPLE.filter((one) => READY_USERS.some((user) => user.username === one.username)).map(({ id }) => id),
);

/** Password login, and the page of the single sign-on: there a click on a ready user takes the place of the password. */
export function login(data: BackendData): Hono {
  const isReady = (username: unknown) => READY.has(data.table('users').where('username', username)[0]?.id);
  const app = new Hono();
  app.post('/auth/login', async (c) => {
    const { username, password } = await body(c.req);
    if (!isReady(username) || password !== READY_PASSWORD)
      throw new Refusal(401, 'Unknown user name or wrong password.');
    return c.json({ 'norvelle-jwt': tokenFor(username as string) });
  });
  app.get('/auth/login/azure', (c) => {
    // Whoever logged in here before must not be taken for the user of this login.
    c.header('Set-Cookie', `${COOKIE}=; Path=/; Max-Age=0`);
    return c.html(
      page(
        'Choose an account',
        READY_USERS.map(
          ({ username, purpose }) =>
            html`<p><button name="username" value="${username}">${username}</button> ${purpose}</p>`,
        ),
      ),
    );
  });
  app.post('/auth/login/azure', async (c) => {
    const { username } = await c.req.parseBody();
    if (!isReady(username)) throw new Refusal(401, 'Unknown user name.');
    c.header('Set-Cookie', `${COOKIE}=${tokenFor(username as string)}; Path=/; Max-Age=60`);
    return c.html(page(`Signed in as ${username as string}`, []));
  });
  return app;
}

const page = (title: string, choices: unknown[]) =>
  html`<!doctype html>
    <html lang="en">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>${title}</title>
      <body style="font: 16px system-ui; margin: 2em">
        <h1>${title}</h1>
        <form method="post">${choices}</form>
      </body>
    </html>`;
