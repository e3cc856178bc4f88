/*
 * Starts the development server: requests below "/backends/" go to the backend, the others to the
 * built app if a folder is given. Options are checked before the backend is created, so a wrong
 * one ends the start at once.
 */
import { existsSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { getRequestListener, type HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { createBackend } from './backend';
import { ConnectionLost } from './faults';
import { staticFiles } from './static-files';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '0' },
    scale: { type: 'string', default: '1' },
    static: { type: 'string' },
  },
});
const scale = Number(values.scale);
// Written as a negation so that NaN, from text such as "abc", is refused too.
if (!(scale > 0)) throw new Error(`--scale is "${values.scale}", which is no positive number.`);
if (values.static !== undefined && !existsSync(join(values.static, 'index.html'))) {
  throw new Error(`There is no app in "${values.static}": it has to be built first, by npm run build.`);
}

const backend = createBackend({ scale });
const files = values.static === undefined ? undefined : staticFiles(values.static);

const listener = getRequestListener(async (request, env) => {
  if (files && !new URL(request.url).pathname.startsWith('/backends/')) return files.fetch(request);
  return backend.fetch(request).catch((error: unknown) => {
    if (!(error instanceof ConnectionLost)) throw error;
    // A silent loss leaves the socket open, and the client waits; otherwise it is cut at once.
    // Either way the adapter is told below to write no response.
    if (!error.silent) (env as HttpBindings).incoming.socket.destroy();
    return RESPONSE_ALREADY_SENT;
  });
});

// Only this machine gets in: the back end hands its rows and its faults to everybody who asks.
const server = createServer(listener).listen(Number(values.port), '127.0.0.1', () => {
  const address = server.address();
  // Port 0 lets the system choose, so whoever started the server reads the port from this line.
  console.log(JSON.stringify({ port: typeof address === 'object' ? address?.port : undefined }));
});
