import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve, sep } from 'node:path';
import ts from 'typescript';

/** The folders of src/: each may import from those before it, so that a change never reaches back. */
export const LAYERS = ['platform', 'core', 'database', 'session', 'sync', 'services', 'jobs', 'shared', 'pages', 'app'];

/** These hold areas of their own; everywhere else in pages/ the first folder is the area. */
const NESTED_AREAS = ['store-round', 'pellix-sfa'];

/** They also run in a worker, in the tests and in the local back end, where there is no Angular. */
const WITHOUT_ANGULAR = ['src/database/worker/', 'src/database/entities/'];

const DEVICE_PACKAGE = /^(@capacitor|@capacitor-community|@capgo)\/|^capacitor-|^idb-keyval$/;

/** @type {import('eslint').Rule.RuleModule} */
export const layerRule = {
  meta: {
    type: 'problem',
    schema: [],
    messages: {
      unknown: 'src/{{folder}}/ is no layer. Put the file into one of: {{layers}}.',
      order:
        '{{from}}/ must not import from {{to}}/: a folder imports only from its left in {{layers}}. ' +
        'Move what both need into {{from}}/ or further left, or let {{to}}/ hand it in.',
      area: 'The areas pages/{{from}}/ and pages/{{to}}/ must not import each other. Move what both need to shared/ or services/.',
      device:
        'Only src/platform/ imports "{{name}}". Use the service there that owns it, or add one: elsewhere it has no stand-in for the browser.',
      outside: 'The app must not import from {{to}}/: it is not part of what ships. Only spec files may.',
      angular:
        'This file also runs where there is no Angular, but {{chain}}. ' +
        'Move what is needed here into a file without Angular, or write "import type" if only types are needed.',
    },
  },
  create(context) {
    const file = relative(context.cwd, context.filename).split(sep).join('/');
    const place = placeOf(file);
    if (!place) return {};
    const isSpec = /\.spec\.ts$/.test(file);
    const needsNoAngular = !isSpec && WITHOUT_ANGULAR.some((folder) => file.startsWith(folder));

    function check(node, source, typeOnly = false) {
      if (typeof source?.value !== 'string') return;
      const name = source.value;
      const report = (messageId, data) => context.report({ node: source, messageId, data });

      if (needsNoAngular && !typeOnly) {
        const chain = wayToAngular(context.cwd, file, name);
        if (chain) report('angular', { chain });
      }
      if (!name.startsWith('.')) {
        if (DEVICE_PACKAGE.test(name) && place.layer !== 'platform') report('device', { name });
        return;
      }
      const target = join(dirname(file), name).split(sep).join('/');
      const to = placeOf(target);
      if (!to) {
        const [folder] = target.split('/');
        if (!isSpec && (folder === 'dev-server' || folder === 'testing')) report('outside', { to: folder });
      } else if (LAYERS.indexOf(to.layer) > LAYERS.indexOf(place.layer)) {
        report('order', { from: place.layer, to: to.layer, layers: LAYERS.join(' < ') });
      } else if (to.area && place.area && to.area !== place.area) {
        report('area', { from: place.area, to: to.area });
      }
    }

    return {
      Program(node) {
        if (LAYERS.includes(place.layer)) return;
        context.report({
          node,
          loc: { line: 1, column: 0 },
          messageId: 'unknown',
          data: { folder: place.layer, layers: LAYERS.join(', ') },
        });
      },
      ImportDeclaration: (node) => check(node, node.source, node.importKind === 'type'),
      ExportNamedDeclaration: (node) => check(node, node.source, node.exportKind === 'type'),
      ExportAllDeclaration: (node) => check(node, node.source, node.exportKind === 'type'),
      ImportExpression: (node) => check(node, node.source),
      TSImportType: (node) => check(node, node.source ?? node.argument?.literal, true),
    };
  },
};

/** Layer and area of a file of src/; what lies directly in src/ starts the app and counts as app/. */
function placeOf(file) {
  const [root, layer, ...rest] = file.split('/');
  if (root !== 'src' || !layer) return undefined;
  if (!rest.length) return { layer: 'app' };
  const folders = rest.slice(0, -1);
  const depth = NESTED_AREAS.includes(folders[0]) ? 2 : 1;
  return { layer, area: layer === 'pages' ? folders.slice(0, depth).join('/') : '' };
}

/** Says how an import leads to Angular, over any number of files; undefined when it does not. */
function wayToAngular(root, file, name, seen = new Set()) {
  if (name.startsWith('@angular/')) return `${file} imports "${name}"`;
  if (!name.startsWith('.')) return undefined;
  const target = [`${resolve(root, dirname(file), name)}.ts`, resolve(root, dirname(file), name)].find(
    (path) => path.endsWith('.ts') && existsSync(path),
  );
  if (!target || seen.has(target)) return undefined;
  seen.add(target);
  const next = relative(root, target).split(sep).join('/');
  for (const imported of runtimeImports(readFileSync(target, 'utf8'))) {
    const chain = wayToAngular(root, next, imported, seen);
    if (chain) return chain;
  }
  return undefined;
}

/** What a file still imports when it runs: imports of types are gone by then. */
function runtimeImports(text) {
  const withoutTypes = text.replace(/^(import|export)\s+type\b[^;]*?\bfrom\s+['"][^'"]*['"]/gm, '');
  return ts.preProcessFile(withoutTypes, true, true).importedFiles.map(({ fileName }) => fileName);
}
