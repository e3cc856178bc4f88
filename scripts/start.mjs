// Starts the app and the local back end on one address. What is given after `--` goes to the back end.
import { connect } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { bin, startBackEnd, startNode } from './child.mjs';
import { endWithNpm, fail, preparePackages } from './packages.mjs';

const port = Number(process.env.PORT || 8100);
const address = `http://localhost:${port}`;
if (!Number.isInteger(port) || port < 1 || port > 65535)
  fail(`PORT is "${process.env.PORT}", which is no port number.`);
if (await isTaken()) {
  fail(`Port ${port} is taken, perhaps by an app started earlier. End that, or choose another: PORT=8200 npm start`);
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit());
endWithNpm();
await preparePackages();

const backEndPort = await startBackEnd(process.argv.slice(2));
const serve = ['serve', '--host', '127.0.0.1', '--port', String(port), '--proxy-config', 'scripts/proxy.mjs'];
const app = startNode([bin.angular, ...serve], { env: { BACKEND_PORT: backEndPort } });
app.on('exit', () => fail('The app has ended, so everything ends.'));
while (!(await isTaken())) await sleep(100);

const { tsImport } = await import('tsx/esm/api');
const { READY_USERS, READY_PASSWORD } = await tsImport('../dev-server/ready-users.ts', import.meta.url);
const width = Math.max(...READY_USERS.map(({ username }) => username.length));
console.log(`
The app is ready: ${address}
Its edition Pellix SFA: ${address}/?version=sfa

Log in with the password ${READY_PASSWORD} as
${READY_USERS.map(({ username, purpose }) => `  ${username.padEnd(width)}  ${purpose}`).join('\n')}

Ctrl+C ends it.`);

function isTaken() {
  return new Promise((resolve) => {
    const socket = connect(port, 'localhost');
    socket.on('connect', () => resolve(true)).on('error', () => resolve(false));
    socket.on('connect', () => socket.destroy());
  });
}
