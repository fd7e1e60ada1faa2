import { dirname, relative, resolve } from 'node:path';

/** The features of the pages. Each may know those before it; the last ones, from `kitchen` on, don't know each other. */
const features = [
  'checks',
  'devices',
  'customer-display',
  'tables',
  'basket',
  'sending',
  'discounts',
  'customer-book',
  'checkout',
  'ordering',
  'online-orders',
  'day-end',
  'kitchen',
  'customers',
  'reports',
  'integrations',
  'settings',
  'sign-in',
].map((name) => `app/www/${name}`);

/**
 * Who may know whom. A folder may import from itself and from the folders in its row. The files at the root of app/www
 * know everything.
 */
const mayKnow = {
  'app/main': ['app/page-bridge', 'app/splash-bridge'],
  'app/page-bridge': [],
  'app/splash-bridge': [],
  'app/splash': ['app/splash-bridge'],
  'app/www/core': ['app/page-bridge'],
  'app/www/shell': ['app/www/core', 'app/page-bridge'],
  ...Object.fromEntries(
    features.map((feature) => [
      feature,
      ['app/www/core', 'app/www/shell', 'app/www/assets', 'app/page-bridge', ...before(feature)],
    ]),
  ),
  'local-server': [],
  e2e: ['local-server', 'tools', 'app/page-bridge', 'app/main'],
  tools: ['local-server', 'app/main', 'app/www/core'],
};

function folderOf(path) {
  const parts = path.split('/');
  if (parts[0] !== 'app') return parts[0];
  if (parts[1] !== 'www') return parts.slice(0, 2).join('/');
  return parts.length === 3 ? 'the root tables' : parts.slice(0, 3).join('/');
}

function before(feature) {
  return features.slice(0, Math.min(features.indexOf(feature), features.indexOf('app/www/kitchen')));
}

function isAllowed(from, to) {
  if (from === to || from === 'the root tables') return true;
  return mayKnow[from]?.includes(to) ?? !from.startsWith('app/');
}

const directions = {
  meta: { type: 'problem', schema: [], messages: { wrong: '{{from}} may not know {{to}}.' } },
  create(context) {
    const file = relative(context.cwd, context.filename).replaceAll('\\', '/');
    const from = folderOf(file);
    const check = (node) => {
      const target = node.source?.value;
      if (typeof target !== 'string' || !target.startsWith('.')) return;
      const to = folderOf(
        relative(context.cwd, resolve(dirname(context.filename), target)).replaceAll('\\', '/'),
      );
      // Tests may read what the stand-in devices made of it.
      if (to === 'local-server' && /\.spec\.ts$|\/testing\//.test(file)) return;
      if (!isAllowed(from, to)) context.report({ node, messageId: 'wrong', data: { from, to } });
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    };
  },
};

export default { rules: { directions } };
