import { chromium, type Browser } from '@playwright/test';
import { mkdir, writeFile } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { LocalServer } from '../local-server/server.ts';
import { cameraArgs } from './camera.ts';
import { ensureChromium, findChromium } from './browsers.ts';
import { runCommand } from './run-command.ts';
import { servePages } from './serve-pages.ts';
import { disagreements } from './storm/agreement.ts';
import { City } from './storm/city.ts';
import { Diary, inShort } from './storm/diary.ts';
import { Evening } from './storm/evening.ts';
import { guestActs, PrintClaims } from './storm/guests.ts';
import type { Team } from './storm/hands.ts';
import { devices, PaymentDevice } from './storm/payment-device.ts';
import { Printers } from './storm/printers.ts';
import { Till, type Sight } from './storm/till.ts';
import { oneOf, randomFrom } from './storm/weather.ts';

/**
 * npm run storm -- [--minutes 10] [--seed 7] [--device pavo-terminal] [--built]
 *
 * Waiters order, void dishes, give discounts, move guests and take money at random, and delivery platforms send forty
 * orders in ten minutes, over a network that delays, loses and refuses requests, on tills that crash and with printers that
 * run out of paper. In every second round their clocks jump, one of them by two days, and no token runs out that would tell
 * them the time; in the others tokens run out as well. Every half minute all is well again, and a few seconds later tills,
 * kitchen, books and server have to agree. Where they don't, a file tells what happened at each table. `--built` takes the
 * pages of the last build. Several storms run side by side when each has ports of its own: KAVRO_TEST_PORTS=4100, for one,
 * takes that and the next.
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
const TWO_DAYS_MS = 2 * 86_400_000;
/** Tills ask payment devices twice a minute, and look for a lost order for a whole one. */
const CLOSING_TIME_MS = 100_000;
/** Progress or not. */
const LONGEST_MS = 150_000;
/** After the last minute the last storm has to settle. Whatever hangs then hangs for good. */
const LATEST_MS = 240_000;

if (!(await ensureChromium())) process.exit(1);
const build = values.built || (await runCommand('node', ['node_modules/@angular/cli/bin/ng.js', 'build']));
if (build !== true && !build.ok) {
  console.error(build.output);
  process.exit(1);
}

const seed = Number(values.seed);
const random = randomFrom(seed);
const port = Number(process.env['KAVRO_TEST_PORTS'] ?? 4080);
const server = new LocalServer(true);
await server.open(port + 1);
const pages = await servePages({ port, apiUrl: server.url });
const device = new PaymentDevice(server, values.device ?? oneOf(devices, random), random);
const diary = new Diary();
const printers = new Printers(randomFrom(seed + 1), diary);
const claims = new PrintClaims();
const city = new City(server, randomFrom(seed + 2));
const evening = new Evening(server, printers, claims, diary);
const team: Team = { deeds: new Map(), paying: new Map(), takenBack: new Set() };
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
const file = `test-results/storm-${seed}-${device.name}`;
const duration = Number(values.minutes) * 60_000;
console.log(`Seed ${seed}, ${values.minutes} minutes, payment device: ${device.name}`);

// The browser ends with this process, however that ends.
setTimeout(() => {
  console.log(`\nThe storm does not end. Its last step: ${step}`);
  void writeDown([`The storm does not end: ${step}`], []).finally(() => process.exit(2));
}, duration + LATEST_MS);
let step = 'starting the browser';
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(130));
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: cameraArgs,
  handleSIGINT: false,
  handleSIGTERM: false,
  handleSIGHUP: false,
});
const isGood = await storm(browser).catch(async (error: unknown) => {
  console.error(error);
  await writeDown([`The storm itself has failed: ${String(error)}`], []);
  return false;
});
await browser.close();
process.exit(isGood ? 0 : 1);

async function storm(browser: Browser): Promise<boolean> {
  await device.begin();
  city.begin();
  evening.begin();
  let doTokensLast = false;
  const expireTokens = () => {
    if (!doTokensLast) server.tokens.expireAll();
  };
  const [pagesUrl, apiUrl] = [pages.url, server.url];
  const place = { browser, pagesUrl, apiUrl, printers, device, claims, diary, team, expireTokens };
  step = 'opening the tills';
  await first.start(place);
  await Promise.all(tills.slice(1).map((till) => till.start(place)));
  const end = Date.now() + duration;
  for (let round = 1; ; round++) {
    step = `storm ${round}`;
    const calm = Date.now() + STORM_MS;
    doTokensLast = round % 2 === 0;
    for (const { weather } of tills) weather.turnBad();
    const taps = Promise.all(tills.map((till) => till.tapUntil(calm, round)));
    await Promise.all([taps, troubleDuring(taps, doTokensLast), city.isHungry(calm)]);
    step = `the calm after storm ${round}`;
    await Promise.all(tills.map((till) => till.recover()));
    const from = Date.now();
    let { left, sights } = await agree(PATIENCE_MS);
    const seconds = ((Date.now() - from) / 1000).toFixed(1);
    const isLast = Date.now() + STORM_MS >= end;
    if (!left.length) {
      // Then everybody leaves, and no table is in use.
      step = `going home after storm ${round}`;
      left = (await Promise.all(tills.map((till) => till.goHome()))).filter(Boolean);
    }
    if (!left.length) {
      step = `the agreement after storm ${round}`;
      ({ left, sights } = await agree(isLast ? CLOSING_TIME_MS : PATIENCE_MS, isLast));
    }
    if (left.length) {
      console.log(`\nRound ${round} of seed ${seed}: they still disagree.`);
      for (const each of left) console.log(`  ${each}`);
      await Promise.all(tills.map((till) => till.photograph(file)));
      await writeDown(left, sights);
      return false;
    }
    const visits = tills.reduce((sum, till) => sum + till.visits, 0);
    console.log(
      `Round ${round}: all agree after ${seconds} s; so far ${visits} visits, ${evening.summary()}`,
    );
    if (isLast) break;
  }
  console.log(`Done: ${[...team.deeds].map(([what, times]) => `${times} × ${what}`).join(', ')}`);
  return true;
}

/** The channels break, payment devices fail, tokens run out or clocks jump, and guests order and pay by phone. */
async function troubleDuring(taps: Promise<unknown>, doTokensLast: boolean): Promise<void> {
  const desks = evening.rooms[0].desks.slice(0, 4);
  let isOver = false;
  void taps.then(() => (isOver = true));
  // A page may be on its way.
  const moveClock = (ms?: number) =>
    void oneOf(tills, random)
      .moveClock(ms)
      .catch(() => undefined);
  if (doTokensLast) moveClock(random() < 0.5 ? TWO_DAYS_MS : -TWO_DAYS_MS);
  while (!isOver) {
    await wait(500 + random() * 2500);
    const luck = random();
    if (luck < 0.2) void oneOf(tills, random).weather.cut(1000 + random() * 8000);
    else if (luck < 0.3) void oneOf(tills, random).weather.restart(1000 + random() * 8000);
    else if (luck < 0.5) await guestActs(server.url, desks, random);
    else if (luck < 0.7) {
      const isHeard = tills.filter(({ hearsTerminals }) => hearsTerminals).length > 1;
      await device.turnBad(desks, isHeard);
    } else if (luck < 0.75 && !doTokensLast) server.tokens.expireAll();
    else if (luck < 0.85 && doTokensLast) moveClock();
  }
  await device.turnWell();
}

/** Where they still disagree when patience ends. At closing time no till may have anything left to do. */
async function agree(patienceMs: number, isClosing = false): Promise<{ left: string[]; sights: Sight[] }> {
  const latest = Date.now() + LONGEST_MS;
  let until = 0;
  let before = '';
  for (;;) {
    await Promise.all(tills.map((till) => till.standBy().catch(() => undefined)));
    const sights = await Promise.all(tills.map((till) => till.look()));
    const told = tills.flatMap((till) => till.told);
    const left = [
      ...disagreements(evening.rooms, tills, sights, isClosing),
      ...evening.errors(sights, told, team.takenBack, isClosing),
      ...city.errors(printers.tickets, claims, isClosing),
    ];
    if (before !== (before = left.join())) until = Date.now() + patienceMs;
    if (!left.length || Date.now() > Math.min(until, latest)) return { left, sights };
    await wait(250);
  }
}

/** For each table of which an alarm speaks: what people did there, what the tills asked and heard, and what it came to. */
async function writeDown(alarms: readonly string[], sights: readonly Sight[]): Promise<void> {
  const { receipts, events, saloons, platformOrders } = server.state.businesses[0];
  const desks = saloons.flatMap((room) => room.desks);
  const isNamed = ({ name }: { name: string }) =>
    alarms.some((alarm) => new RegExp(`${name}(?!\\w)`, 'i').test(alarm));
  const tables = desks.filter(isNamed).map(({ name }) => name);
  const parts = [
    `Seed ${seed}, device ${device.name}`,
    ...alarms.map((alarm) => `ALARM: ${alarm}`),
    ...sights.map(
      ({ screen, open, owed }, i) =>
        `\n${tills[i].name} shows ${screen} ${open}, and owes:\n${owed.all.map((duty) => `  ${duty}`).join('\n')}`,
    ),
    ...(tables.length ? tables : desks.map(({ name }) => name).slice(0, 4)).map(
      (name) =>
        `\n===== ${name} =====\n${diary.about([name], saloons)}\nNow: ${inShort(desks.find((desk) => desk.name === name))}`,
    ),
    ...platformOrders
      .filter(({ number }) => alarms.some((alarm) => alarm.includes(`Order ${number} `)))
      .map(
        ({ number, id, deskId }) =>
          `\n===== Order ${number} =====\n${diary.about([number, id, ...(deskId ? [deskId] : [])], saloons)}`,
      ),
    '\n===== Booked =====',
    ...receipts.map((receipt) => inShort(receipt)),
    '\n===== Charged =====',
    ...server.state.charges.map((charge) => inShort(charge)),
  ];
  const known = {
    requests: server.control.recorded(),
    receipts,
    events,
    saloons,
    charges: server.state.charges,
  };
  await mkdir('test-results', { recursive: true });
  await writeFile(`${file}.txt`, `${parts.join('\n')}\n`);
  await writeFile(`${file}.json`, JSON.stringify({ ...known, tickets: printers.tickets }, null, 1));
  console.log(`\nWhat happened at these tables: ${file}.txt\nAll that the server knows: ${file}.json`);
}
