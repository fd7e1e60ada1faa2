import { defineConfig } from 'vitest/config';

const define = { KAVRO_DEPLOYMENT: '{}', KAVRO_PRODUCTION: 'false' };

export default defineConfig({
  test: {
    projects: [
      {
        define,
        test: {
          name: 'pages',
          include: ['app/www/**/*.spec.ts'],
          environment: 'jsdom',
          setupFiles: ['tools/unit-test-setup.ts'],
        },
      },
      {
        define,
        test: {
          name: 'node',
          include: ['app/{main,page-bridge,splash-bridge}/**/*.spec.ts', '{local-server,tools}/**/*.spec.ts'],
          environment: 'node',
        },
      },
    ],
  },
});
