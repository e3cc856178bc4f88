import { spawn } from 'node:child_process';
import { root } from './packages.mjs';

/** Closing the channel to this process ends the child, so none is left behind however this process ends. */
const END_TOGETHER = `data:text/javascript,${encodeURIComponent(
  "process.on('disconnect', () => process.exit()); process.channel?.unref()",
)}`;

/** Starts a script in Node. `stdio` is that of its two outputs: `inherit`, `pipe` or `ignore`. */
export function startNode(args, { env, stdio = ['inherit', 'inherit'] } = {}) {
  return spawn(process.execPath, ['--import', END_TOGETHER, ...args], {
    cwd: root,
    env: { ...process.env, ...env },
    stdio: ['ignore', ...stdio, 'ipc'],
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
