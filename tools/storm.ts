import { chromium } from '@playwright/test';
import { setTimeout as wait } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { startLocalServer } from '../local-server/start.ts';
import { ensureChromium, findChromium } from './chromium.ts';
import { runCommand } from './run-command.ts';
import { servePages } from './serve-pages.ts';
import { disagreements } from './storm/agreement.ts';
import { Business } from './storm/business.ts';
import { Till } from './storm/till.ts';
import { randomFrom } from './storm/weather.ts';

/**
 * npm run storm -- [--minutes 10] [--seed 7] [--built]
 *
 * Three tills tap at random over a network that delays, loses and refuses requests. Every half minute it is well again,
 * and a few seconds later all tills have to agree with the server. `--built` takes the pages of the last build.
 */
const { values } = parseArgs({
  options: {
    minutes: { type: 'string', default: '10' },
    seed: { type: 'string', default: String(Date.now() % 100_000) },
    built: { type: 'boolean', default: false },
  },
});
const STORM_MS = 30_000;
const PATIENCE_MS = 7_000;

if (!(await ensureChromium())) process.exit(1);
const build = values.built || (await runCommand('node', ['node_modules/@angular/cli/bin/ng.js', 'build']));
if (build !== true && !build.ok) {
  console.error(build.output);
  process.exit(1);
}

const port = Number(process.env['KAVRO_TEST_PORTS'] ?? 4080);
const server = await startLocalServer({ port: port + 1, quiet: true });
const pages = await servePages({ port, apiUrl: server.url });
const browser = await chromium.launch({ executablePath: findChromium() });

const seed = Number(values.seed);
const random = randomFrom(seed);
// Two tills work under one name, as those of every new business do.
const tills = [
  new Till('till 1', 'Deniz', '1234', seed + 10),
  new Till('till 2', 'Deniz', '1234', seed + 20),
  new Till('till 3', 'Elif', '3456', seed + 30),
];
const end = Date.now() + Number(values.minutes) * 60_000;
console.log(`Seed ${seed}, ${values.minutes} minutes`);
process.exitCode = (await storm()) ? 0 : 1;
await browser.close();
await pages.close();
await server.close();

async function storm(): Promise<boolean> {
  const business = await Business.open(server.url);
  await business.resetLocks();
  await Promise.all(tills.map((till) => till.start(browser, pages.url, server.url)));
  for (let round = 1; Date.now() < end; round++) {
    const calm = Date.now() + STORM_MS;
    for (const { weather } of tills) weather.turnBad();
    await Promise.all([...tills.map((till) => till.tapUntil(calm)), trouble(business, calm)]);
    await Promise.all(tills.map(({ weather }) => weather.turnWell()));
    const from = Date.now();
    const left = await agree(business);
    const seconds = ((Date.now() - from) / 1000).toFixed(1);
    // Then everybody leaves, and no table is in use.
    if (!left.length) await Promise.all(tills.map((till) => till.goHome()));
    left.push(...(left.length ? [] : await agree(business)));
    if (left.length) {
      console.log(`\nRound ${round} of seed ${seed}: after ${PATIENCE_MS / 1000} s they still disagree.`);
      for (const each of left) console.log(`  ${each}`);
      for (const till of tills)
        console.log(`\n${till.name} ${JSON.stringify(await till.look())}\n${till.recentNotes().join('\n')}`);
      return false;
    }
    const visits = tills.reduce((sum, till) => sum + till.visits, 0);
    console.log(`Round ${round}: all agree after ${seconds} s, ${visits} tables opened so far`);
  }
  return true;
}

/** The channels break, and guests order and pay by phone. */
async function trouble(business: Business, until: number): Promise<void> {
  while (Date.now() < until) {
    await wait(500 + random() * 2500);
    const luck = random();
    if (luck < 0.3) void tills[Math.floor(random() * tills.length)].weather.cut(1000 + random() * 8000);
    else if (luck < 0.6) await business.guestActs((await business.rooms())[0].desks.slice(0, 4), random);
  }
}

/** Where they still disagree when patience ends. */
async function agree(business: Business): Promise<string[]> {
  const until = Date.now() + PATIENCE_MS;
  for (;;) {
    await Promise.all(tills.map((till) => till.unlock().catch(() => undefined)));
    const sights = await Promise.all(tills.map((till) => till.look()));
    const left = disagreements(await business.rooms(), tills, sights);
    if (!left.length || Date.now() > until) return left;
    await wait(250);
  }
}
