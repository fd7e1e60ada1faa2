import { defineConfig } from '@playwright/test';
import { findChromium } from '../tools/browsers.ts';

export default defineConfig({
  testDir: '.',
  outputDir: '../test-results',
  // Each worker has a local server and pages of its own (see fixtures.ts).
  workers: 4,
  fullyParallel: false,
  forbidOnly: !!process.env['CI'],
  // Whatever passes only then is named at the end: it has to be looked into.
  retries: 1,
  timeout: 60_000,
  expect: { timeout: 8_000 },
  reporter: [['line'], ['./closing-line.ts']],
  use: {
    locale: 'en-GB',
    timezoneId: 'Europe/Istanbul',
    viewport: { width: 1366, height: 768 },
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
});
