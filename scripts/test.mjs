// Checks everything. `npm test -- lint unit` runs only the named steps and what they need.
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { bin, startNode } from './child.mjs';
import { endWithNpm, fail, preparePackages, root } from './packages.mjs';

endWithNpm();
await preparePackages();

// A folder for each run: tests may run side by side, and beside the app under development.
mkdirSync(join(root, 'dist'), { recursive: true });
const folder = relative(root, mkdtempSync(join(root, 'dist', 'test-')));
const traces = join('test-results', folder.split('-').pop());
process.on('exit', (code) => {
  // What the browser recorded of failed journeys stays.
  for (const path of code ? [folder] : [folder, traces]) rmSync(join(root, path), { recursive: true, force: true });
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(1));

const journeys = [bin.playwright, 'test', '--reporter=list,json', `--output=${traces}`];
const steps = {
  format: { run: [bin.prettier, '--check', '.'] },
  lint: { run: [bin.eslint, '--max-warnings', '0', '.'] },
  types: { run: [bin.typescript, '--noEmit'] },
  unit: {
    run: [bin.vitest, 'run', '--reporter=dot', '--reporter=json', `--outputFile.json=${folder}/unit.json`],
    count: () => {
      const { numPassedTests, numFailedTests } = result('unit.json');
      return { passed: numPassedTests, failed: numFailedTests };
    },
  },
  build: { run: ['scripts/build.mjs', '--output-path', `${folder}/app`] },
  // Builds with the settings of a company, once the machine has less to do.
  company: {
    needs: ['build', 'unit'],
    run: ['scripts/build.mjs', '--settings', 'settings.example.json', '--output-path', `${folder}/company`],
  },
  browser: { run: ['--import', 'tsx', 'scripts/provide-chromium.ts'] },
  journeys: {
    needs: ['build', 'browser'],
    run: journeys,
    // By then the machine has less to do, and the back end begins anew.
    // To record a trace costs each journey time, and a failure that matters comes again.
    again: [...journeys, '--last-failed', '--trace=retain-on-failure'],
    // Playwright colours its own processes and warns when told both.
    env: {
      NO_COLOR: undefined,
      APP_FOLDER: `${folder}/app/browser`,
      PLAYWRIGHT_JSON_OUTPUT_FILE: `${folder}/journeys.json`,
    },
    count: () => {
      const { stats, errors } = result('journeys.json');
      // An error of no single journey has kept others from running.
      return { passed: stats.expected, failed: stats.unexpected, isWhole: !errors.length };
    },
  },
};

const chosen = process.argv.slice(2);
const unknown = chosen.find((name) => !steps[name]);
if (unknown) fail(`There is no step "${unknown}". The steps are ${Object.keys(steps).join(', ')}.`);

const started = Date.now();
const running = {};
await Promise.all((chosen.length ? chosen : Object.keys(steps)).map(start));
const all = await Promise.all(Object.values(running));
const sum = (what) => all.reduce((total, result) => total + result[what], 0);
console.log(`\n${seconds(started)} in all`);
console.log(`${sum('passed')} passed, ${sum('failed')} failed`);
process.exit(all.every(({ ok }) => ok) ? 0 : 1);

/** Each step runs once, whoever needs it. */
function start(name) {
  return (running[name] ??= perform(name, steps[name]));
}

async function perform(name, { run, again, env, needs = [], count }) {
  const before = await Promise.all(needs.map(start));
  if (!before.every(({ ok }) => ok)) {
    console.log(`✗ ${name} did not run: it needs ${needs.join(' and ')}`);
    return { ok: false, passed: 0, failed: 1 };
  }
  const begun = Date.now();
  let { ok, tests, output } = await attempt(run, env, count);
  let note = '';
  if (!ok && again && tests?.failed && tests.isWhole) {
    const first = tests;
    note = `, ${first.failed} tried again`;
    console.log(`… ${name}: ${first.failed} failed and get a second try\n${indented(output)}`);
    ({ ok, tests, output } = await attempt(again, env, count));
    if (tests) tests = { ...tests, passed: first.passed + tests.passed };
  }
  const result = !count ? '' : tests ? `, ${tests.passed} passed, ${tests.failed} failed` : ', no result';
  console.log(`${ok ? '✓' : '✗'} ${name} (${seconds(begun)}${result}${note})`);
  if (!ok) console.log(indented(output));
  // A check that fails counts as a failed test, or a failed run could end with "0 failed".
  return { ok, passed: tests?.passed ?? 0, failed: ok ? 0 : tests?.failed || 1 };
}

async function attempt(args, env, count) {
  const { code, output } = await outputOf(startNode(args, { env: { NO_COLOR: '1', ...env }, stdio: ['pipe', 'pipe'] }));
  let tests;
  try {
    tests = count?.();
  } catch {
    // Then there is no result.
  }
  return { ok: code === 0 && (!count || (tests?.passed > 0 && !tests.failed)), tests, output };
}

function indented(output) {
  return output.trimEnd().replace(/^/gm, '  | ');
}

/** Kept until the step ends, so that the steps do not mix. */
function outputOf(child) {
  return new Promise((resolve) => {
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data));
    child.on('close', (code) => resolve({ code, output }));
  });
}

function result(file) {
  return JSON.parse(readFileSync(join(root, folder, file), 'utf8'));
}

function seconds(since) {
  return `${((Date.now() - since) / 1000).toFixed(1)} s`;
}
