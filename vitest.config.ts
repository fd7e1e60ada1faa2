import { defineConfig } from 'vitest/config';
import { compileComponents } from './tools/compile-components.ts';

const define = { KAVRO_DEPLOYMENT: '{}', KAVRO_PRODUCTION: 'false' };
// Workers keep what they have loaded from one file to the next: most of the time went there.
const shared = {
  isolate: false,
  restoreMocks: true,
  unstubGlobals: true,
  testTimeout: 30_000,
  hookTimeout: 30_000,
};

export default defineConfig({
  test: {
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
