// Builds the app as it ships. Options go to the builder, such as `--output-path`.
import { parseArgs } from 'node:util';
import { bin, startNode } from './child.mjs';
import { mergeChunks } from './merge-chunks.mjs';
import { endWithNpm, fail, preparePackages } from './packages.mjs';

endWithNpm();
const { values } = parseArgs({ options: { 'output-path': { type: 'string', default: 'dist/app' } } });
const folder = values['output-path'];
await preparePackages();

const builder = startNode([bin.angular, 'build', '--output-path', folder, '--stats-json']);
const code = await new Promise((resolve) => builder.on('close', resolve));
if (code !== 0) fail('The app could not be built.');
await mergeChunks(folder);
