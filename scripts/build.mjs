// Builds the app as it ships, into dist/app: `npm run build -- --settings my-company.json`. Without settings it knows the
// back ends under its own address, as the local ones are.
import { parseArgs } from 'node:util';
import { bin, startNode } from './child.mjs';
import { mergeChunks } from './merge-chunks.mjs';
import { endWithNpm, fail, preparePackages } from './packages.mjs';
import { readSettings, writeSettings } from './settings.mjs';

endWithNpm();
const { values } = parseArgs({
  options: { settings: { type: 'string' }, 'output-path': { type: 'string', default: 'dist/app' } },
});
const folder = values['output-path'];
const settings = values.settings && read(values.settings);
await preparePackages();

const builder = startNode([bin.angular, 'build', '--output-path', folder, '--stats-json']);
const code = await new Promise((resolve) => builder.on('close', resolve));
if (code !== 0) fail('The app could not be built.');
await mergeChunks(folder);
if (settings) writeSettings(folder, settings);

function read(file) {
  try {
    return readSettings(file);
  } catch (error) {
    return fail(error.message);
  }
}
