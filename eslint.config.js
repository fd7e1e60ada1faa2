/*
 * Sets the lint rules for the workspace: general TypeScript rules for scripts, then Angular rules
 * for the app alone. Entries apply by their `files` patterns and add up, so a component under
 * app/www gets both the folder and type rules and the selector rules. Inline templates are
 * extracted by the processor and then linted as HTML, by the last entry.
 */
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import ts from 'typescript-eslint';
import folders from './tools/lint-folders.js';

/**
 * An entry with nothing but `ignores` holds for the whole configuration; beside other keys it
 * would limit only its own entry. An unused argument passes when its name begins with an
 * underscore, as `_fresh` does.
 */
export default defineConfig(
  { ignores: ['dist', 'app/www/assets', '.angular', 'node_modules', 'test-results'] },
  {
    files: ['**/*.{ts,js,mjs}'],
    extends: [ts.configs.recommended],
    plugins: { folders },
    rules: {
      'folders/directions': 'error',
      'no-undef': 'off',
      'no-empty': ['error', { allowEmptyCatch: false }],
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['app/www/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/directive-selector': [
        'error',
        { type: 'attribute', prefix: 'app', style: 'camelCase' },
      ],
      '@angular-eslint/component-selector': [
        'error',
        [
          { type: 'element', prefix: 'app', style: 'kebab-case' },
          // Inside a drawing, where elements of our own do not exist.
          { type: 'attribute', prefix: 'app', style: 'camelCase' },
        ],
      ],
      // The compiler refuses the newer parts of the language, but knows every browser's functions.
      'no-restricted-properties': [
        'error',
        ...[
          { object: 'URL', property: 'canParse' },
          { object: 'URL', property: 'parse' },
          { object: 'AbortSignal', property: 'any' },
          { property: 'checkVisibility' },
        ].map((call) => ({ ...call, message: 'Chrome 111 or Safari 16.4 lacks it.' })),
      ],
    },
  },
  {
    files: ['app/www/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
