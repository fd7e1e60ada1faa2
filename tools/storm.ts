import { chromium } from '@playwright/test';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { LocalServer } from '../local-server/server.ts';
import { cameraArgs } from './camera.ts';
import { ensureChromium, findChromium } from './chromium.ts';
import { runCommand } from './run-command.ts';
import { servePages } from './serve-pages.ts';
import { disagreements } from './storm/agreement.ts';
import { City } from './storm/city.ts';
import { Evening } from './storm/evening.ts';
import { guestActs, PrintClaims } from './storm/guests.ts';
import { devices, PaymentDevice } from './storm/payment-device.ts';
import { Printers } from './storm/printers.ts';
import { Till } from './storm/till.ts';
import { oneOf, randomFrom } from './storm/weather.ts';

/**
 * npm run storm -- [--minutes 10] [--seed 7] [--device pavo-terminal] [--built]
 *
 * Waiters order and take money at random, and delivery platforms send forty orders in ten minutes, over a network that
 * delays, loses and refuses requests, on tills that crash and with printers that run out of paper. Every half minute all is
 * well again, and a few seconds later tills, kitchen, books and server have to agree. `--built` takes the pages of the last
 * build.
 */
const { values } = parseArgs({
  options: {
    minutes: { type: 'string', default: '10' },
    seed: { type: 'string', default: String(Date.now() % 100_000) },
    device: { type: 'string' },
    built: { type: 'boolean', default: false },
  },
});
const STORM_MS = 30_000;
/** Without any progress: whoever may have reset the lock of an open table has 15 s to take it, and the machine may be busy. */
const PATIENCE_MS = 20_000;
/** Tills ask payment devices twice a minute, and look for a lost order for a whole one. */
const CLOSING_TIME_MS = 100_000;

if (!(await ensureChromium())) process.exit(1);
const build = values.built || (await runCommand('node', ['node_modules/@angular/cli/bin/ng.js', 'build']));
if (build !== true && !build.ok) {
  console.error(build.output);
  process.exit(1);
}

const port = Number(process.env['KAVRO_TEST_PORTS'] ?? 4080);
const server = new LocalServer(true);
await server.open(port + 1);
const pages = await servePages({ port, apiUrl: server.url });
const browser = await chromium.launch({ executablePath: findChromium(), args: cameraArgs });

const seed = Number(values.seed);
const random = randomFrom(seed);
const device = new PaymentDevice(server, values.device ?? oneOf(devices, random), random);
const printers = new Printers(randomFrom(seed + 1));
const claims = new PrintClaims();
const city = new City(server, randomFrom(seed + 2));
const evening = new Evening(server, printers, claims);
// Two tills work under one name, as those of every new business do, and one of them in two tabs.
const deniz = { staff: 'Deniz', pin: '1234' };
const first = new Till('till 1', deniz, seed + 10);
const tills = [
  first,
  new Till('its second tab', deniz, seed + 20, first),
  new Till('till 2', deniz, seed + 30),
  new Till('till 3', { staff: 'Murat', pin: '2345' }, seed + 40),
  new Till('a phone', { staff: 'Elif', pin: '3456', isPhone: true }, seed + 50),
];
console.log(`Seed ${seed}, ${values.minutes} minutes, payment device: ${device.name}`);
process.exitCode = (await storm()) ? 0 : 1;
await browser.close();
await pages.close();
await server.close();

async function storm(): Promise<boolean> {
  await device.begin();
  city.begin();
  evening.begin();
  const expireTokens = () => server.tokens.expireAll();
  const place = { browser, pagesUrl: pages.url, apiUrl: server.url, printers, device, claims, expireTokens };
  await first.start(place);
  await Promise.all(tills.slice(1).map((till) => till.start(place)));
  const end = Date.now() + Number(values.minutes) * 60_000;
  for (let round = 1; Date.now() < end; round++) {
    const calm = Date.now() + STORM_MS;
    for (const { weather } of tills) weather.turnBad();
    const taps = Promise.all(tills.map((till) => till.tapUntil(calm)));
    await Promise.all([taps, troubleDuring(taps), city.isHungry(calm)]);
    await Promise.all(tills.map((till) => till.recover()));
    const from = Date.now();
    const left = await agree(PATIENCE_MS);
    const seconds = ((Date.now() - from) / 1000).toFixed(1);
    // Then everybody leaves, and no table is in use.
    if (!left.length) await Promise.all(tills.map((till) => till.goHome()));
    const isLast = Date.now() >= end;
    left.push(...(left.length ? [] : await agree(isLast ? CLOSING_TIME_MS : PATIENCE_MS, isLast)));
    if (left.length) {
      console.log(`\nRound ${round} of seed ${seed}: they still disagree.`);
      for (const each of left) console.log(`  ${each}`);
      for (const till of tills)
        console.log(`\n${till.name} ${JSON.stringify(await till.look())}\n${till.recentNotes().join('\n')}`);
      await writeDown(`test-results/storm-${seed}-${device.name}.json`);
      return false;
    }
    const visits = tills.reduce((sum, till) => sum + till.visits, 0);
    console.log(
      `Round ${round}: all agree after ${seconds} s; so far ${visits} visits, ${evening.summary()}`,
    );
  }
  return true;
}

/** The channels break, payment devices fail, tokens run out, and guests order and pay by phone. */
async function troubleDuring(taps: Promise<unknown>): Promise<void> {
  const desks = evening.rooms[0].desks.slice(0, 4);
  let isOver = false;
  void taps.then(() => (isOver = true));
  while (!isOver) {
    await wait(500 + random() * 2500);
    const luck = random();
    if (luck < 0.2) void oneOf(tills, random).weather.cut(1000 + random() * 8000);
    else if (luck < 0.3) void oneOf(tills, random).weather.restart(1000 + random() * 8000);
    else if (luck < 0.5) await guestActs(server.url, desks, random);
    else if (luck < 0.7) {
      const isHeard = tills.some(({ hearsTerminals }) => hearsTerminals);
      await device.turnBad(desks, isHeard);
    } else if (luck < 0.75) server.tokens.expireAll();
  }
  await device.turnWell();
}

/** Where they still disagree when patience ends. At closing time no till may have anything left to do. */
async function agree(patienceMs: number, isClosing = false): Promise<string[]> {
  let until = 0;
  let before = '';
  for (;;) {
    await Promise.all(tills.map((till) => till.standBy().catch(() => undefined)));
    const sights = await Promise.all(tills.map((till) => till.look()));
    const told = tills.flatMap((till) => till.told);
    const left = [
      ...disagreements(evening.rooms, tills, sights),
      ...evening.errors(sights, told, isClosing),
      ...city.errors(printers.tickets, claims, isClosing),
    ];
    if (before !== (before = left.join())) until = Date.now() + patienceMs;
    if (!left.length || Date.now() > until) return left;
    await wait(250);
  }
}

/** What the server has heard, booked and charged: mostly the cause stands there. */
async function writeDown(file: string): Promise<void> {
  const { receipts, events, saloons } = server.state.businesses[0];
  const known = {
    requests: server.control.recorded(),
    receipts,
    events,
    saloons,
    charges: server.state.charges,
  };
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, JSON.stringify({ ...known, tickets: printers.tickets }, null, 1));
  console.log(`\nWhat the server knows: ${file}`);
}
