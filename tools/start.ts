/*
 * Runs the local server and the Angular development server side by side as children, once both
 * ports have proved free. The pages' output passes through here, so that the greeting with the
 * addresses comes when they are ready. Both children are killed when this process exits, and it
 * exits when the pages do.
 */
import { spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { createServer } from 'node:net';
import { rightKey } from '../local-server/outside-services.ts';

const pagesPort = Number(process.env['KAVRO_PAGES_PORT'] ?? 4040);
const serverPort = Number(process.env['KAVRO_SERVER_PORT'] ?? 4041);

for (const [port, setting] of [
  [pagesPort, 'KAVRO_PAGES_PORT'],
  [serverPort, 'KAVRO_SERVER_PORT'],
] as const)
  if (!(await isFree(port))) {
    console.error(`Port ${port} is taken: is Kavro running already? ${setting} names another one.`);
    process.exit(1);
  }

// It starts anew whenever its files change. The key outlives that, so that nobody has to sign in again.
const server = spawn('node', ['--watch', '--watch-preserve-output', 'local-server/start.ts'], {
  stdio: ['ignore', 'inherit', 'inherit'],
  env: {
    ...process.env,
    KAVRO_SERVER_PORT: String(serverPort),
    KAVRO_TOKEN_KEY: randomBytes(32).toString('hex'),
  },
});

/**
 * Built from serverPort, so with KAVRO_SERVER_PORT=5000 the pages call port 5000.
 */
const deployment = JSON.stringify({
  apiUrl: `http://localhost:${serverPort}`,
  privacyNoticeUrl: `http://localhost:${serverPort}/kvkk`,
});
const pages = spawn(
  'node',
  [
    'node_modules/@angular/cli/bin/ng.js',
    'serve',
    '--port',
    String(pagesPort),
    '--define',
    `KAVRO_DEPLOYMENT=${deployment}`,
  ],
  { stdio: ['ignore', 'pipe', 'inherit'] },
);
pages.on('exit', (code) => process.exit(code ?? 1));
process.on('exit', () => {
  pages.kill();
  server.kill();
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => process.exit(0));

console.log('Building the pages, which takes up to two minutes …');
let greeted = false;
pages.stdout.on('data', (text: Buffer) => {
  const line = String(text);
  // Until the greeting only chunks that mention an error get through; afterwards everything does.
  if (/error/i.test(line) || greeted) process.stdout.write(line);
  if (greeted || !line.includes('Local:')) return;
  greeted = true;
  console.log(`
  Kavro   http://localhost:${pagesPort}

  Owner   owner@demo.test   demo1234
  Staff   1234 every right · 2345 cashier · 3456 waiter

  Local server  http://localhost:${serverPort}   (Ctrl+C ends both)
  Terminals     http://localhost:${serverPort}/devices
  Hungry city   http://localhost:${serverPort}/city
  Outside services take the key and password ${rightKey}
`);
});

/**
 * Listens on the port for a moment. Any error counts as taken, and true comes only after the probe
 * has closed, so that the port can be used again.
 */
function isFree(port: number): Promise<boolean> {
  return new Promise((done) => {
    const probe = createServer();
    probe.once('error', () => done(false));
    probe.listen(port, 'localhost', () => probe.close(() => done(true)));
  });
}
