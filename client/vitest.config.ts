import { defineConfig } from 'vitest/config';

// A test file of its own module state: texts and languages that one registers would decide what another sees.
export default defineConfig({ test: { isolate: true, testTimeout: 60_000, hookTimeout: 60_000 } });
