import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { rolldown } from 'rolldown';

/** What is larger stays a file of its own, such as a library that one kind of screen needs. */
const LARGE = 60_000;

/**
 * The builder cuts code apart wherever two screens share a piece of it: hundreds of files, of which a login asks for a
 * hundred. Here they become one for the first screen, one for what the others share, and one for each screen.
 */
export async function mergeChunks(folder) {
  const stats = JSON.parse(readFileSync(join(folder, 'stats.json'), 'utf8'));
  const site = join(folder, 'browser');
  const page = readFileSync(join(site, 'index.html'), 'utf8');
  const [, main] = /<script src="(main-[^"]+)"/.exec(page);

  const first = new Set();
  const add = (name) => {
    if (first.has(name)) return;
    first.add(name);
    for (const { path, kind } of stats.outputs[name]?.imports ?? []) if (kind === 'import-statement') add(path);
  };
  const entryOf = (name) => stats.outputs[name]?.entryPoint;
  const login = Object.keys(stats.outputs).find((name) => entryOf(name)?.endsWith('/login.page.ts'));
  if (!login) throw new Error('The build has no login screen.');
  for (const name of [main, login]) add(name);

  const read = new Set();
  const bundle = await rolldown({
    input: main,
    plugins: [
      {
        name: 'chunks',
        resolveId: (path) => path.replace(/^\.\//, ''),
        load(name) {
          read.add(name);
          return readFileSync(join(site, name), 'utf8');
        },
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: 'chunk-[hash].js',
    codeSplitting: {
      groups: [
        { name: 'first', test: (name) => first.has(name), priority: 2 },
        { name: 'shared', minShareCount: 2, maxModuleSize: LARGE, priority: 1 },
      ],
    },
  });
  await bundle.close();

  for (const name of read) rmSync(join(site, name));
  for (const { fileName, code } of output) writeFileSync(join(site, fileName), code);
  const start = output.find(({ isEntry }) => isEntry);
  const preloads = start.imports.map((name) => `<link rel="modulepreload" href="${name}">`).join('');
  writeFileSync(
    join(site, 'index.html'),
    page
      .replace(/<link rel="modulepreload"[^>]*>/g, '')
      .replace(`<script src="${main}"`, `${preloads}<script src="${start.fileName}"`),
  );
  rmSync(join(folder, 'stats.json'));
}
