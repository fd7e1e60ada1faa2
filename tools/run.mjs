// node tools/run.mjs [a TypeScript file with its arguments]
// Installs the packages if need be, and runs the file on the Node that comes with them. The machine's own Node may be
// any from 20 on.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');
const isWindows = process.platform === 'win32';
const [file, ...values] = process.argv.slice(2);

install();
if (file) run();

/** Only when the lock file has changed since the last time. */
function install() {
  const stamp = join(root, 'node_modules', '.installed');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Installing packages …');
  const options = { cwd: root, stdio: 'inherit', shell: isWindows };
  const npm = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], options);
  if (npm.status !== 0) process.exit(npm.status ?? 1);
  writeFileSync(stamp, wanted);
}

function run() {
  const bin = join(root, 'node_modules', '.bin');
  const child = spawn(join(bin, isWindows ? 'node.cmd' : 'node'), [join(root, file), ...values], {
    cwd: root,
    stdio: 'inherit',
    shell: isWindows,
    env: { ...process.env, PATH: bin + delimiter + process.env.PATH },
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
  // A shell between npm and this process doesn't hand its signals on; its end is seen all the same.
  const parent = process.ppid;
  setInterval(() => process.ppid === parent || child.kill(), 500).unref();
  child.on('exit', (code) => process.exit(code ?? 1));
}
