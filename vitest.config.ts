import { defineConfig } from 'vitest/config';

// Tests of common/ and server/. The client's run through `ng test`, which compiles templates.
export default defineConfig({
  test: { include: ['{common,server,scripts}/**/*.spec.ts'], testTimeout: 60_000, hookTimeout: 60_000 },
});
