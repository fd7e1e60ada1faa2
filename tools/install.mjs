// Runs on any Node from 20 on, before anything is installed.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');
const stamp = join(root, 'node_modules', '.installed');

/** Installs the packages when the lock file has changed since the last time. */
export function install() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Installing packages …');
  const npm = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (npm.status !== 0) process.exit(npm.status ?? 1);
  writeFileSync(stamp, wanted);
}

/** Runs a TypeScript file on the project's own Node, which comes with the packages. */
export function run(file) {
  const bin = join(root, 'node_modules', '.bin');
  const windows = process.platform === 'win32';
  const child = spawn(
    join(bin, windows ? 'node.cmd' : 'node'),
    [join(root, file), ...process.argv.slice(2)],
    {
      cwd: root,
      stdio: 'inherit',
      shell: windows,
      env: { ...process.env, PATH: bin + delimiter + process.env.PATH },
    },
  );
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
  // A shell between npm and this process doesn't hand its signals on; its end is seen all the same.
  const parent = process.ppid;
  setInterval(() => process.ppid === parent || child.kill(), 500).unref();
  child.on('exit', (code) => process.exit(code ?? 1));
}
