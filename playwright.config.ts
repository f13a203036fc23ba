import { defineConfig, devices } from '@playwright/test';
import { rmSync } from 'node:fs';

// One day for browser, server and walks: a rule that begins today in the browser must hold on the server.
process.env['TZ'] = 'Asia/Tehran';
// `npm test` chooses the port and the browser; a run by hand gets these.
const port = process.env['LEDGORA_PORT'] ?? '4299';
const dataFolder = (process.env['LEDGORA_TEST_DATA'] = `.cache/browser-tests-${port}`);
// Signing in happens once; the tests go on with its cookies.
const storageState = (process.env['LEDGORA_SESSION'] = `${dataFolder}-session.json`);
if (!process.env['TEST_WORKER_INDEX']) rmSync(dataFolder, { recursive: true, force: true });

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  reporter: 'list',
  fullyParallel: true,
  workers: 4,
  retries: process.env['CI'] ? 1 : 0,
  // Long enough for a busy machine; only a failing test waits them out.
  timeout: 240_000,
  expect: { timeout: 60_000 },
  use: {
    baseURL: `http://127.0.0.1:${port}`,
    actionTimeout: 60_000,
    locale: 'fa-IR',
    timezoneId: process.env['TZ'],
    // A film of every walk would take longer than the walks.
    trace: { mode: 'retain-on-failure', screenshots: false },
    screenshot: 'only-on-failure',
    launchOptions: { args: ['--disable-gpu'], executablePath: process.env['LEDGORA_CHROMIUM'] || undefined },
  },
  projects: [
    { name: 'session', testMatch: '*.setup.ts' },
    // The control kit, straight from the built gallery: nobody signs in. `--project=kit` runs it alone.
    { name: 'kit', testDir: 'e2e/kit', use: { ...devices['Desktop Chrome'] } },
    {
      name: 'desktop',
      testIgnore: 'kit/**',
      dependencies: ['session'],
      use: { ...devices['Desktop Chrome'], viewport: { width: 1366, height: 768 }, storageState },
    },
  ],
  webServer: {
    command: 'node scripts/server.mjs',
    url: `http://127.0.0.1:${port}/api/outbox`, // there before the client is built
    env: { LEDGORA_PORT: port, LEDGORA_DATA: dataFolder, LEDGORA_FOR_TESTS: '1' },
    stdout: 'ignore',
    timeout: 180_000,
  },
});
