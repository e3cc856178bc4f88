import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Makes a fresh machine ready: checks Node and installs the packages that are missing. */
export async function preparePackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  // What the packages ask for, in package.json: of the versions before 24 only those with long support.
  const isFit = major >= 24 || (major === 20 && minor >= 19) || (major === 22 && minor >= 13);
  if (!isFit) {
    fail(`This needs Node 20.19 or 22.13 or later; here runs ${process.version}. Install a newer one from nodejs.org.`);
  }
  // `npm start` and `npm test` may begin side by side on a fresh machine: one installs, the other waits for it.
  const lock = join(root, 'dist', 'installing');
  while (packagesMissing()) {
    if (!take(lock)) {
      await sleep(500);
      continue;
    }
    try {
      console.log('Installing packages; this takes about a minute, once.');
      // npm would begin with a warning that one of them asks for Node 22, though it works in 20 as well.
      const quiet = ['--no-audit', '--no-fund', '--loglevel=error'];
      const options = { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' };
      const { status } = spawnSync('npm', ['ci', ...quiet], options);
      if (status !== 0) fail('The packages could not be installed: see the message of npm above.');
    } finally {
      rmSync(lock, { force: true });
    }
  }
}

/** When npm is ended, it ends only the shell in between. This script notices that and ends, too. */
export function endWithNpm() {
  const parent = process.ppid;
  if (process.env.npm_lifecycle_event) setInterval(() => process.ppid === parent || process.exit(1), 500).unref();
}

export function fail(message) {
  console.error(message);
  process.exit(1);
}

/** Compares versions, not dates: a fresh checkout makes every file look new. */
function packagesMissing() {
  const packages = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
  const wanted = packages('package-lock.json');
  try {
    const installed = packages('node_modules/.package-lock.json');
    return Object.keys(wanted).some(
      (path) => path && !wanted[path].optional && installed[path]?.version !== wanted[path].version,
    );
  } catch {
    return true;
  }
}

function take(lock) {
  try {
    mkdirSync(dirname(lock), { recursive: true });
    writeFileSync(lock, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    if (isLeftBehind(lock)) rmSync(lock, { force: true });
    return false;
  }
}

function isLeftBehind(lock) {
  try {
    if (Date.now() - statSync(lock).mtimeMs > 600_000) return true;
    process.kill(Number(readFileSync(lock, 'utf8')), 0);
    return false;
  } catch (error) {
    return error.code === 'ESRCH';
  }
}
