import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { fail, root } from './packages.mjs';

/**
 * Closing the channel to this process ends the child, so none is left behind however this process ends.
 * The child's own processes have channels of their own and must not inherit this.
 */
const END_TOGETHER = `data:text/javascript,${encodeURIComponent(
  "process.on('disconnect', () => process.exit()); process.channel?.unref(); process.execArgv.splice(0, 2)",
)}`;

/** Starts a script in Node. `stdio` is that of its two outputs: `inherit`, `pipe` or `ignore`. */
export function startNode(args, { env, stdio = ['inherit', 'inherit'] } = {}) {
  return spawn(process.execPath, ['--import', END_TOGETHER, ...args], {
    cwd: root,
    env: { ...process.env, ...env },
    stdio: ['ignore', ...stdio, 'ipc'],
  });
}

/** Starts the local back end on a free port and gives that port once it listens. */
export function startBackEnd(args) {
  const child = startNode(['--import', 'tsx', 'dev-server/main.ts', '--port', '0', ...args], {
    stdio: ['pipe', 'inherit'],
  });
  child.on('exit', () => fail('The local back end has ended, so everything ends.'));
  return new Promise((resolve) => {
    createInterface(child.stdout).on('line', (line) => {
      const port = /^\{.*"port":\s*(\d+)/.exec(line)?.[1];
      if (port) resolve(port);
      else console.log(line);
    });
  });
}

export const bin = {
  angular: 'node_modules/@angular/cli/bin/ng.js',
  eslint: 'node_modules/eslint/bin/eslint.js',
  playwright: 'node_modules/@playwright/test/cli.js',
  prettier: 'node_modules/prettier/bin/prettier.cjs',
  typescript: 'node_modules/typescript/bin/tsc',
  vitest: 'node_modules/vitest/vitest.mjs',
};
