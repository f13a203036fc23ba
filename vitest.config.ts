import { join } from 'node:path';
import { defineConfig } from 'vitest/config';

// Tests of common/ and server/. The client's run through `ng test`, which compiles templates.
export default defineConfig({
  resolve: {
    alias: [
      { find: '@common', replacement: join(import.meta.dirname, 'common') },
      { find: /^@(?:app|(?=kit|core|shared))/, replacement: join(import.meta.dirname, 'client/src/app/') },
    ],
  },
  test: {
    include: ['{common,server,scripts}/**/*.spec.ts'],
    testTimeout: 180_000,
    hookTimeout: 180_000,
    // Translated files are kept, so that a test run again takes half the time.
    experimental: { fsModuleCache: true },
  },
});
