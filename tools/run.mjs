// node tools/run.mjs [a TypeScript file or the name of a package, with arguments]
// Installs the packages if need be, and runs the file or the package's program on the Node that comes with them. The
// machine's own Node may be any from 20 on.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const packages = join(root, 'node_modules');
const [program, ...values] = process.argv.slice(2);

const node = prepare();
if (program) run();

/** Installs only when the lock file has changed since the last time. Answers the Node to run on. */
function prepare() {
  const stamp = join(packages, '.installed');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const isReady = existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted;
  if (!isReady) {
    console.log('Installing packages …');
    const preload = `--import=${new URL('npm-for-node.mjs', import.meta.url)}`;
    const options = {
      cwd: root,
      stdio: 'inherit',
      shell: process.platform === 'win32',
      env: { ...process.env, NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''} ${preload}` },
    };
    const npm = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], options);
    if (npm.status !== 0) process.exit(npm.status ?? 1);
  }
  const found = findNode();
  if (!found) {
    console.error('Install Node 24.15 or newer: the packages bring none that runs on this computer.');
    process.exit(1);
  }
  if (!isReady) writeFileSync(stamp, wanted);
  return found;
}

/** Each system has a package of its own with Node in it. npm links none of them reliably, so they are asked in turn. */
function findNode() {
  const { optionalDependencies } = readJson(join(root, 'package.json'));
  const brought = Object.keys(optionalDependencies)
    .flatMap((name) => ['node', 'node.exe'].map((file) => join(packages, name, 'bin', file)))
    .find((file) => spawnSync(file, ['--version']).status === 0);
  const [major, minor] = process.versions.node.split('.').map(Number);
  return brought ?? (major > 24 || (major === 24 && minor >= 15) ? process.execPath : undefined);
}

function run() {
  const path = [dirname(node), join(packages, '.bin'), process.env.PATH].join(delimiter);
  const child = spawn(node, [scriptOf(program), ...values], {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, PATH: path },
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
  // A shell between npm and this process doesn't hand its signals on; its end is seen all the same.
  const parent = process.ppid;
  setInterval(() => process.ppid === parent || child.kill(), 500).unref();
  child.on('exit', (code) => process.exit(code ?? 1));
}

function scriptOf(name) {
  if (name.endsWith('.ts')) return join(root, name);
  const { bin } = readJson(join(packages, name, 'package.json'));
  return join(packages, name, bin[name] ?? bin);
}

function readJson(file) {
  return JSON.parse(readFileSync(file, 'utf8'));
}
