import { chromium, type Browser, type Page } from '@playwright/test';
import { tmpdir } from 'node:os';
import { runProgram } from '../app/main/computer.ts';
import { printReceipt } from '../app/main/printing/print-request.ts';
import { startPrinters } from '../local-server/printers/printers.ts';
import { startLocalServer } from '../local-server/start.ts';
import { findChromium } from './processes.ts';
import { servePages } from './serve-pages.ts';

/** Measures the built pages and prints one `name: value` a line. It judges nothing. Build first: `ng build`. */
const server = await startLocalServer({ port: 4051, quiet: true });
const pages = await servePages({ port: 4050, apiUrl: server.url });
const browser = await chromium.launch({ executablePath: findChromium() });

await signInScreen(browser);
await serverEvents(browser);

await browser.close();
await pages.close();
await server.close();
await tickets();

function report(name: string, value: number, unit: string): void {
  console.log(`${name}: ${Math.round(value)} ${unit}`);
}

async function signInScreen(browser: Browser): Promise<void> {
  const page = await browser.newPage();
  const session = await page.context().newCDPSession(page);
  let bytes = 0;
  await session.send('Network.enable');
  session.on('Network.loadingFinished', (event) => (bytes += event.encodedDataLength));
  await openSignIn(page);
  report('sign-in screen, transferred', bytes / 1024, 'kB');
  await page.close();

  const slow = await browser.newPage();
  const slowSession = await slow.context().newCDPSession(slow);
  await slowSession.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const from = performance.now();
  await openSignIn(slow);
  report('sign-in screen, on a processor slowed down four times', performance.now() - from, 'ms');
  await slow.close();
}

async function openSignIn(page: Page): Promise<void> {
  await page.goto(`${pages.url}/login`);
  await page.locator('input[type=password]').waitFor();
}

async function serverEvents(browser: Browser): Promise<void> {
  const page = await openTill(browser);
  const session = await page.context().newCDPSession(page);
  const before = await heap(session);
  for (let sent = 0; sent < 10_000; sent += 500) {
    await Promise.all(
      Array.from({ length: 500 }, (_, i) =>
        emit('desk_status_changed', { desk_id: `none-${i}`, status: i % 4 }),
      ),
    );
  }
  await page.waitForTimeout(500);
  report('memory after 10,000 server events, grown by', (await heap(session)) / 1024 - before / 1024, 'kB');
  await page.close();
}

async function openTill(browser: Browser): Promise<Page> {
  const page = await browser.newPage({ locale: 'en-GB' });
  await openSignIn(page);
  await page.getByLabel('Email', { exact: true }).fill('owner@demo.test');
  await page.locator('input[type=password]').fill('demo1234');
  await page.keyboard.press('Enter');
  await page.waitForURL(/personel/);
  await page.keyboard.type('1234');
  await page.waitForURL(/orders\/table/);
  return page;
}

function emit(event: string, payload: unknown): Promise<Response> {
  return fetch(`${server.url}/__local/emit`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ event, payload }),
  });
}

async function heap(
  session: Awaited<ReturnType<ReturnType<Page['context']>['newCDPSession']>>,
): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize;
}

/** From the request to the desktop shell until the printer holds the whole ticket. */
async function tickets(): Promise<void> {
  let arrived = () => {};
  const { printers, close } = await startPrinters({ port: 0, onPaper: () => arrived() });
  const [{ address: ip, port }] = printers;
  const computer = { platform: process.platform, dataFolder: tmpdir(), run: runProgram };
  const dataBase64 = Buffer.alloc(4000, 'Adana Kebap\n').toString('base64');
  const times: number[] = [];
  for (let i = 0; i < 51; i++) {
    const from = performance.now();
    const printed = new Promise<void>((resolve) => (arrived = resolve));
    await printReceipt({ ip, port, dataBase64 }, computer);
    await printed;
    times.push(performance.now() - from);
  }
  report('a ticket on its way to the printer', times.sort((a, b) => a - b)[25], 'ms');
  await close();
}
