/*
 * Sets the lint rules for the TypeScript sources, the templates written inside them, and the HTML
 * files. The recommended sets come first and the entries under `rules` then adjust them, together
 * with two rules of the house from `scripts/lint`.
 */
import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';
import arrows from './scripts/lint/arrows.js';
import circles from './scripts/lint/circles.js';

/**
 * The restricted syntax is a literal spread on the spot: `[...[1, 2]]` fails and `[1, 2]` is
 * wanted. Spreading the result of a call passes, as in `...['a'].map(f)`, which the list of
 * selectors itself does.
 */
export default tseslint.config(
  { ignores: ['dist', '.angular', '.cache', 'node_modules', 'data', 'test-results', 'playwright-report'] },
  {
    files: ['**/*.ts'],
    extends: [...tseslint.configs.recommended, ...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    plugins: { house: { rules: { arrows, circles } } },
    rules: {
      'house/arrows': 'error',
      'house/circles': 'error',
      '@typescript-eslint/no-explicit-any': 'off', // JSON comes in as any; reviews look at the rest
      '@typescript-eslint/no-empty-function': 'off',
      'no-restricted-syntax': [
        'error',
        ...['ObjectExpression', 'ArrayExpression'].map((literal) => ({
          selector: `SpreadElement > ${literal}`,
          message: 'Write the members out.',
        })),
      ],
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', caughtErrors: 'none', ignoreRestSiblings: true },
      ],
      '@angular-eslint/prefer-on-push-component-change-detection': 'off', // records are edited in place
      '@angular-eslint/no-output-native': 'off',
      '@angular-eslint/component-selector': [
        'error',
        [
          { type: 'element', prefix: ['app', 'lg'], style: 'kebab-case' },
          { type: 'attribute', prefix: 'lg', style: 'camelCase' }, // a table takes only its own elements as rows
        ],
      ],
    },
  },
  {
    files: ['**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
  },
);
