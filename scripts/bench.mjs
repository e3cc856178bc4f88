// Measures the built app against its budgets. `--json` adds the figures as one line of JSON at the end.
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { bin, startBackEnd, startNode } from './child.mjs';
import { endWithNpm, fail, preparePackages, root } from './packages.mjs';

endWithNpm();
await preparePackages();

mkdirSync(join(root, 'dist'), { recursive: true });
const folder = relative(root, mkdtempSync(join(root, 'dist', 'bench-')));
process.on('exit', () => rmSync(join(root, folder), { recursive: true, force: true }));
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(1));

// The page that measures the database is built as the app is, so that it runs the same code in the same worker.
const page = ['--browser', 'scripts/bench/page.ts', '--ts-config', 'scripts/bench/tsconfig.json'];
console.log('Building');
await Promise.all([build('app', ['scripts/build.mjs']), build('page', [bin.angular, 'build', ...page])]);
const [app, database] = await Promise.all(
  // At this scale one representative has 50,000 accounts, contacts and addresses.
  ['app', 'page'].map((name) => startBackEnd(['--static', `${folder}/${name}/browser`, '--scale', '7'])),
);
const run = ['--import', 'tsx', 'scripts/bench/run.ts', `${folder}/app`, app, database, ...process.argv.slice(2)];
process.exit(await codeOf(startNode(run)));

async function build(name, command) {
  const child = startNode([...command, '--output-path', `${folder}/${name}`], { stdio: ['ignore', 'inherit'] });
  if (await codeOf(child)) fail(`The ${name} could not be built.`);
}

function codeOf(child) {
  return new Promise((resolve) => child.on('close', (code) => resolve(code ?? 1)));
}
