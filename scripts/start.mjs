// Starts the app and the local back end on one address. What is given after `--` goes to the back end.
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { bin, startNode } from './child.mjs';
import { fail, preparePackages } from './packages.mjs';

const port = Number(process.env.PORT || 8100);
const address = `http://localhost:${port}`;
if (!Number.isInteger(port) || port < 1 || port > 65535)
  fail(`PORT is "${process.env.PORT}", which is no port number.`);
if (await isTaken()) {
  fail(`Port ${port} is taken, perhaps by an app started earlier. End that, or choose another: PORT=8200 npm start`);
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit());
await preparePackages();

const backEnd = startNode(['--import', 'tsx', 'dev-server/main.ts', '--port', '0', ...process.argv.slice(2)], {
  stdio: ['pipe', 'inherit'],
});
endWith(backEnd, 'local back end');
const backEndPort = await new Promise((resolve) => {
  createInterface(backEnd.stdout).on('line', (line) => {
    const port = /^\{.*"port":\s*(\d+)/.exec(line)?.[1];
    if (port) resolve(port);
    else console.log(line);
  });
});

const serve = ['serve', '--host', '127.0.0.1', '--port', String(port), '--proxy-config', 'scripts/proxy.mjs'];
endWith(startNode([bin.angular, ...serve], { env: { BACKEND_PORT: backEndPort } }), 'app');
while (!(await isTaken())) await sleep(100);

const { tsImport } = await import('tsx/esm/api');
const { READY_USERS, READY_PASSWORD } = await tsImport('../dev-server/ready-users.ts', import.meta.url);
const width = Math.max(...READY_USERS.map(({ username }) => username.length));
console.log(`
The app is ready: ${address}

Log in with the password ${READY_PASSWORD} as
${READY_USERS.map(({ username, purpose }) => `  ${username.padEnd(width)}  ${purpose}`).join('\n')}

Ctrl+C ends it.`);

function endWith(child, name) {
  child.on('exit', () => fail(`The ${name} has ended, so everything ends.`));
}

function isTaken() {
  return new Promise((resolve) => {
    const socket = connect(port, 'localhost');
    socket.on('connect', () => resolve(true)).on('error', () => resolve(false));
    socket.on('connect', () => socket.destroy());
  });
}
