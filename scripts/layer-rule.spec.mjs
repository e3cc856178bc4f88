import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { Linter } from 'eslint';
import tseslint from 'typescript-eslint';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { layerRule } from './layer-rule.mjs';

let root;

/** What the ways to Angular lead over; the files under test need not exist. */
const files = {
  'src/core/clock.ts': `export const now = () => new Date();`,
  'src/core/zone.service.ts': `import { inject } from '@angular/core';`,
  'src/core/day.ts': `import type { Zone } from './zone.service';\nimport { now } from './clock';`,
  'src/core/week.ts': `import { now } from './clock';\nexport { zone } from './zone.service';`,
  'src/database/entity.ts': `import { week } from '../core/week';\nimport './entity';`,
};

beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), 'layers-'));
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(dirname(join(root, file)), { recursive: true });
    writeFileSync(join(root, file), text);
  }
});
afterAll(() => rmSync(root, { recursive: true }));

function problems(file, code) {
  const config = {
    files: ['**/*.ts'],
    languageOptions: { parser: tseslint.parser },
    plugins: { local: { rules: { layers: layerRule } } },
    rules: { 'local/layers': 'error' },
  };
  return new Linter({ cwd: root }).verify(code, [config], { filename: join(root, file) });
}

test.each([
  // Only from the left.
  ['src/sync/engine.ts', `import { a } from '../database/table';`, undefined],
  ['src/sync/engine.ts', `import { a } from './remote';`, undefined],
  ['src/sync/engine.ts', `import { a } from '../services/accounts/account.service';`, 'order'],
  ['src/sync/engine.ts', `import type { A } from '../services/accounts/account.service';`, 'order'],
  ['src/sync/engine.spec.ts', `import { a } from '../services/accounts/account.service';`, 'order'],
  ['src/core/state.ts', `export * from '../database/table';`, 'order'],
  ['src/core/state.ts', `export { a } from '../database/table';`, 'order'],
  ['src/core/state.ts', `const load = () => import('../database/table');`, 'order'],
  ['src/core/state.ts', `let a: import('../database/table').A;`, 'order'],
  ['src/jobs/start.ts', `import '../main';`, 'order'],
  ['src/main.ts', `import './app/root.component';`, undefined],
  ['src/things/a.ts', `export {};`, 'unknown'],
  // Areas of screens.
  ['src/pages/accounts/list/list.page.ts', `import '../detail/detail.page';`, undefined],
  ['src/pages/accounts/list/list.page.ts', `import '../../contacts/list/list.page';`, 'area'],
  ['src/pages/store-round/visits/visit.page.ts', `import '../stores/store.page';`, 'area'],
  ['src/pages/store-round/visits/visit.page.ts', `import './outcome';`, undefined],
  // Packages of the device, and what does not ship.
  ['src/core/state.ts', `import { get } from 'idb-keyval';`, 'device'],
  ['src/app/root.component.ts', `import { App } from '@capacitor/app';`, 'device'],
  ['src/platform/app.ts', `import { App } from '@capacitor/app';`, undefined],
  ['src/core/state.ts', `import { rows } from '../../dev-server/seed/rows';`, 'outside'],
  ['src/core/state.spec.ts', `import { rows } from '../../dev-server/seed/rows';`, undefined],
  // Free of Angular, over any number of files.
  ['src/database/entities/a.ts', `import { inject } from '@angular/core';`, 'angular'],
  ['src/database/entities/a.ts', `import type { Signal } from '@angular/core';`, undefined],
  ['src/database/entities/a.ts', `import { entity } from '../entity';`, 'angular'],
  ['src/database/entities/a.ts', `import type { Entity } from '../entity';`, undefined],
  ['src/database/worker/a.ts', `import { day } from '../../core/day';`, undefined],
  ['src/database/table.ts', `import { inject } from '@angular/core';`, undefined],
])('%s: %s', (file, code, messageId) => {
  expect(problems(file, code).map((problem) => problem.messageId)).toEqual(messageId ? [messageId] : []);
});

test('the message names the way to Angular', () => {
  const [{ message }] = problems('src/database/entities/a.ts', `import { entity } from '../entity';`);
  expect(message).toContain('src/core/zone.service.ts imports "@angular/core"');
});
