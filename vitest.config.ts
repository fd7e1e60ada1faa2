import { defineConfig } from 'vitest/config';
import type { Reporter } from 'vitest/node';
import { compileComponents } from './tools/compile-components.ts';

// Like the first businesses: in UTC nobody would notice a time that is read in the wrong zone.
process.env['TZ'] = 'Europe/Istanbul';

const define = { KAVRO_DEPLOYMENT: '{}', KAVRO_PRODUCTION: 'false' };
// Workers keep what they have loaded from one file to the next: most of the time went there.
const shared = {
  isolate: false,
  retry: 1,
  restoreMocks: true,
  unstubGlobals: true,
  testTimeout: 30_000,
  hookTimeout: 30_000,
};

/** Whatever passes only at the second try, on a busy machine, is named: it has to be looked into. */
const namesLateTests: Reporter = {
  onTestCaseResult: (test) => {
    if (test.diagnostic()?.flaky) console.log(`\nPassed at the second try only: ${test.fullName}`);
  },
};

export default defineConfig({
  test: {
    reporters: ['default', namesLateTests],
    // Many tests break things on purpose, and the code says so: that helps only where a test has failed.
    silent: 'passed-only',
    projects: [
      {
        define,
        plugins: [compileComponents()],
        test: {
          ...shared,
          name: 'pages',
          include: ['app/www/**/*.spec.ts'],
          environment: 'jsdom',
          setupFiles: ['tools/unit-test-setup.ts'],
        },
      },
      {
        define,
        test: {
          ...shared,
          name: 'node',
          include: ['app/{main,page-bridge,splash-bridge}/**/*.spec.ts', '{local-server,tools}/**/*.spec.ts'],
          environment: 'node',
        },
      },
    ],
  },
});
