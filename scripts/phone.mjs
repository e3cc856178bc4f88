// Builds the app and makes the native project around it: `npm run phone -- android --settings my-company.json`, or `ios`.
// The project lies in dist/phone/, to be opened in Android Studio or Xcode.
import { spawn } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { startNode } from './child.mjs';
import { endWithNpm, fail, preparePackages, root } from './packages.mjs';
import { nativeProject } from './phone/native-project.mjs';
import { readSettings } from './settings.mjs';

const KEYBOARD = '8.0.6';

endWithNpm();
const { values, positionals } = parseArgs({ options: { settings: { type: 'string' } }, allowPositionals: true });
const [system] = positionals;
if (!['android', 'ios'].includes(system) || !values.settings) {
  fail('Say for which system and with which settings: npm run phone -- android --settings my-company.json (or ios)');
}
const settings = read(values.settings);
await preparePackages();

const built = join(root, 'dist', 'phone', 'app');
await done(startNode(['scripts/build.mjs', '--settings', values.settings, '--output-path', built]));

const folder = join(root, 'dist', 'phone', system);
rmSync(folder, { recursive: true, force: true });
mkdirSync(folder, { recursive: true });
cpSync(join(built, 'browser'), join(folder, 'www'), { recursive: true });
const { dependencies, devDependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
const services = Object.entries(dependencies).filter(([name]) => /^@?cap(acitor|go)/.test(name));
// The journeys run with the same one.
const bridge = devDependencies[`@capacitor/${system}`];
write('package.json', {
  name: 'phone',
  private: true,
  dependencies: {
    ...Object.fromEntries(services),
    '@capacitor/cli': bridge,
    [`@capacitor/${system}`]: bridge,
    // Makes room for the keyboard; nothing of it is called.
    '@capacitor/keyboard': KEYBOARD,
  },
});
write('capacitor.config.json', {
  appId: settings.app.id,
  appName: settings.app.name,
  webDir: 'www',
  // The first screen hides it.
  plugins: { SplashScreen: { launchAutoHide: false } },
});
await run('npm', 'install', '--no-audit', '--no-fund');
// The bridge's command asks for a later Node than the rest.
await run('npx', '--yes', '--package', 'node@22', 'node', 'node_modules/@capacitor/cli/bin/capacitor', 'add', system);
await nativeProject(system, folder, settings);
console.log(`\nThe project is complete: ${join('dist', 'phone', system, system)}`);

function read(file) {
  try {
    return readSettings(file);
  } catch (error) {
    return fail(error.message);
  }
}

function write(name, content) {
  writeFileSync(join(folder, name), JSON.stringify(content, null, 2));
}

function run(command, ...args) {
  const env = { ...process.env, CI: '1' };
  return done(spawn(command, args, { cwd: folder, stdio: 'inherit', env, shell: process.platform === 'win32' }));
}

async function done(child) {
  const code = await new Promise((resolve) => child.on('close', resolve));
  if (code !== 0) fail('The project is not complete: see the message above.');
}
