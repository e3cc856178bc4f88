/*
 * Sets the lint rules in layers, from all scripts to Angular sources to templates. The rules of
 * the project itself come with messages that name the way to go instead, and `layerRule` is
 * plugged in as `local/layers`.
 */
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import tseslint from 'typescript-eslint';
import { layerRule } from './scripts/layer-rule.mjs';

/**
 * An entry with nothing but `ignores` applies to the whole run. Where entries match the same file,
 * a later setting of a rule replaces the earlier one and does not add to it;
 * `no-restricted-syntax` is set twice, which works because one is for TypeScript and the other for
 * HTML. `processInlineTemplates` hands templates written inside components to the HTML entry, so
 * they are checked like separate files.
 */
export default defineConfig(
  { ignores: ['dist/', '.angular/', 'test-results/', 'playwright-report/'] },
  { linterOptions: { reportUnusedDisableDirectives: 'error' } },
  {
    files: ['**/*.ts', '**/*.mjs'],
    extends: [tseslint.configs.recommended],
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { ignoreRestSiblings: true, argsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    plugins: { local: { rules: { layers: layerRule } } },
    processor: angular.processInlineTemplates,
    rules: {
      'local/layers': 'error',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          name: '@ionic/angular',
          allowTypeImports: true,
          message:
            'Import each part from its own path, such as "@ionic/angular/ion-icon": the package as a whole would come with the first screen.',
        },
      ],
      '@angular-eslint/prefer-on-push-component-change-detection': 'error',
    },
  },
  {
    files: ['src/pages/**/*.ts', 'src/shared/**/*.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'MemberExpression[property.name=/^dispatchSingleEntitySync/]',
          message: 'Hand what was saved to "SavedRecordsService.send": it knows whether the record needs a job.',
        },
      ],
    },
  },
  {
    files: ['**/*.html'],
    ignores: ['src/index.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      // Of two bindings to one input the last wins, in silence.
      '@angular-eslint/template/no-duplicate-attributes': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'Element[name="ion-textarea"]:not(:has(> TextAttribute[name="autocapitalize"]))',
          message: 'Give it autocapitalize="sentences": the UI kit lets texts begin with a small letter.',
        },
      ],
    },
  },
);
