import { spawnSync } from 'node:child_process';
import { accessSync, constants, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const WHOLE = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];
/** Chromium without its windows: journeys are faster in it, but a login takes half the time that it takes users. */
const SHELL = 'chromium-headless-shell';

/** Chromium's own services would call hosts outside, and wait for them on a closed network. */
export const CHROMIUM_ARGS = [
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
  '--disable-quic',
];

export function findChromium(names = WHOLE): string | undefined {
  const given = process.env['CHROME_PATH'];
  if (given) return given;
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  return folders.flatMap((folder) => names.map((name) => join(folder, name))).find(isProgram);
}

/** The same for journeys: the shell where there is one. */
export function findForJourneys(): string | undefined {
  return findChromium([SHELL]) ?? findChromium();
}

/** The Chromium for measuring and drawing; on Debian it is installed when missing. */
export function provideChromium(): string {
  return provide(findChromium, ['chromium']);
}

/** The same for journeys, which run in any. */
export function provideForJourneys(): string {
  return provide(findForJourneys, [SHELL, 'chromium']);
}

/** Installs the first of the packages that is to be had, where none is found. */
function provide(find: () => string | undefined, packages: string[]): string {
  if (!find() && isDebian() && process.getuid?.() === 0) {
    const apt = (...args: string[]) =>
      spawnSync('apt-get', args, { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } });
    apt('update');
    packages.find((name) => apt('install', '-y', '--no-install-recommends', name).status === 0);
  }
  const path = find();
  if (path && isProgram(path)) return path;
  throw new Error(
    path
      ? `CHROME_PATH names "${path}", which is no program.`
      : 'No Chromium found. Install Chromium or Chrome and put it on the PATH, or name it: CHROME_PATH=/path/to/chrome',
  );
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function isDebian(): boolean {
  try {
    return /^ID="?debian"?$/m.test(readFileSync('/etc/os-release', 'utf8'));
  } catch {
    return false;
  }
}
