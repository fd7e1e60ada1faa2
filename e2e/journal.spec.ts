/*
 * Tests how values in `localStorage` survive a power cut with the help of a journal in IndexedDB.
 * The `start` fixture bundles three storage modules, puts them into a page as the global `storage`
 * and runs their recovery. A test usually keeps values, takes a picture with `cutPower`, keeps
 * some more, puts the picture back and starts again: `localStorage` is then older than the
 * journal, and recovery has to make up the difference. `read` shows the outcome in `localStorage`,
 * `entries` what the journal itself holds.
 */
import type { Page } from '@playwright/test';
import { build } from 'esbuild';
import { expect, test as base } from './fixtures.ts';

type Storage = typeof import('../app/www/core/storage/journal.ts') &
  typeof import('../app/www/core/storage/device-storage.ts') &
  typeof import('../app/www/core/storage/storage-reserve.ts');

/**
 * Exists inside the pages alone, once `start` has added the script. It can be used in functions
 * handed to `evaluate`, not in the test's own code.
 */
declare const storage: Storage;

/** Loads the storage of the pages alone, and starts it as they do. */
const test = base.extend<{ start: (page: Page) => Promise<void> }>({
  start: async ({}, use) => {
    const files = ['journal', 'device-storage', 'storage-reserve'];
    const contents = files.map((file) => `export * from './app/www/core/storage/${file}.ts';`).join('');
    // Built once per test and then added to each page that starts. `globalName` has to match the
    // declared `storage`, and `resolveDir` makes the paths count from the directory the tests run
    // in.
    const { outputFiles } = await build({
      stdin: { contents, resolveDir: '.' },
      bundle: true,
      format: 'iife',
      globalName: 'storage',
      write: false,
    });
    await use(async (page) => {
      // Loading a page anew drops the script and its memory but not the stored data, so a second
      // `start` on the same page acts like a restart of the device.
      await page.goto('/assets/guncelleme-gerekli.html');
      await page.addScriptTag({ content: outputFiles[0].text });
      await page.evaluate(() => storage.findLost(storage.keepFromReserve));
    });
  },
});

const keep = (page: Page, values: Record<string, string | null>) =>
  page.evaluate(async (values) => {
    // A text is kept, `null` forgets the key. The writes are not awaited singly; `untilOnDisk`
    // waits for them together, so the journal is up to date when `keep` returns.
    for (const [key, text] of Object.entries(values)) storage.keepOnDevice(key, text);
    await storage.untilOnDisk();
  }, values);

const read = (page: Page) =>
  page.evaluate(() =>
    Object.fromEntries(Object.entries(localStorage).filter(([key]) => key !== 'kavro_journal')),
  );

/** What the disk has of `localStorage` right now; to be called when the power is back. */
async function cutPower(page: Page): Promise<() => Promise<void>> {
  const onDisk = await page.evaluate(() => ({ ...localStorage }) as Record<string, string>);
  return () =>
    page.evaluate((onDisk) => {
      // Clearing first also removes keys that came after the picture. The journal's counter goes
      // back with the rest, while IndexedDB keeps its later entries, and that gap is what recovery
      // works from.
      localStorage.clear();
      for (const [key, text] of Object.entries(onDisk)) localStorage.setItem(key, text);
    }, onDisk);
}

test('after a power cut a device keeps what was kept and forgets what was forgotten', async ({
  page,
  context,
  start,
}) => {
  await start(page);
  await keep(page, { old: '1', changed: '1', ended: '1' });
  const restore = await cutPower(page);
  // The picture holds old, changed and ended, each "1". Recovery therefore has to raise `changed`
  // to "2", add `begun`, remove `ended`, and not revive `brief`, which came and went after the
  // picture.
  await keep(page, { changed: '2', ended: null, begun: '1', brief: '1' });
  await keep(page, { brief: null });
  await restore();
  const restored = await context.newPage();
  // Both windows find the same loss at the same moment and must not spoil each other's repair.
  await Promise.all([start(page), start(restored)]);
  const kept = { old: '1', changed: '2', begun: '1' };
  expect(await read(page)).toEqual(kept);

  // What changed since is older than nothing.
  await keep(restored, { changed: '3' });
  await start(page);
  expect(await read(page)).toEqual({ ...kept, changed: '3' });

  // Whoever empties the storage wants nothing of it back, nor that it stays somewhere else.
  await page.evaluate(() => localStorage.clear());
  await start(page);
  expect(await read(page)).toEqual({});
  expect(await entries(page)).toEqual([]);
});

test('a disk that is busy after the power cut brings back what was kept, some seconds later', async ({
  page,
  context,
  start,
}) => {
  await start(page);
  await keep(page, { old: '1' });
  const restore = await cutPower(page);
  await keep(page, { payment: '1' });
  await restore();
  const restored = await context.newPage();
  await restored.addInitScript(() => {
    // Holds back each opening of the database for three seconds. The substitute offers just
    // `result` and `onsuccess`, and passes on no upgrade event, so the database must exist
    // already; the first page has made it.
    const { open } = IDBFactory.prototype;
    IDBFactory.prototype.open = function (...names) {
      const late = {} as { result: IDBDatabase; onsuccess(): void };
      const answer = ({ target }: Event) => {
        late.result = (target as IDBOpenDBRequest).result;
        late.onsuccess();
      };
      setTimeout(() => (open.apply(this, names).onsuccess = answer), 3_000);
      return late as unknown as IDBOpenDBRequest;
    };
  });
  await start(restored);
  expect(await read(restored)).toEqual({ old: '1', payment: '1' });
});

test('two windows that write at once never disagree about what came last', async ({
  page,
  context,
  start,
}) => {
  const other = await context.newPage();
  await Promise.all([start(page), start(other)]);
  const restore = await cutPower(page);
  const write = (till: Page, name: string) =>
    till.evaluate(async (name) => {
      // Each window writes 20 keys three times over. Those numbered 11 to 19 are forgotten again
      // right away, and pauses of 0 to 2 ms let the two windows mix.
      for (let i = 0; i < 60; i++) {
        storage.keepOnDevice(`${name}${i % 20}`, String(i));
        if (i % 20 > 10) storage.keepOnDevice(`${name}${i % 20}`, null);
        await new Promise((done) => setTimeout(done, i % 3));
      }
      await storage.untilOnDisk();
    }, name);
  await Promise.all([write(page, 'a'), write(other, 'b')]);
  const kept = await read(page);
  // Keys 0 to 10 remain for each window: 2 × 11 = 22.
  expect(Object.keys(kept)).toHaveLength(22);
  const numbers = (await entries(page)).map(({ number }) => number);
  // Forgotten keys have an entry too, which makes 2 × 20 = 40, and no two entries may share a
  // number even though two windows hand them out.
  expect(new Set(numbers).size).toBe(40);
  expect(await page.evaluate(() => Number(localStorage.getItem('kavro_journal')))).toBe(Math.max(...numbers));
  await restore();
  await start(page);
  expect(await read(page)).toEqual(kept);
});

// Each way of breaking IndexedDB runs as an init script, before the bundle is loaded. The
// functions are sent to the page as text and so can use nothing from this module.
for (const [what, breakIt] of [
  ['never answers', () => (IDBFactory.prototype.open = () => new EventTarget() as IDBOpenDBRequest)],
  [
    'fails',
    () => (IDBFactory.prototype.open = () => indexedDB.deleteDatabase(null as never) && (null as never)),
  ],
  ['does not exist', () => Object.defineProperty(globalThis, 'indexedDB', { value: undefined })],
  [
    'has no room',
    () =>
      (IDBObjectStore.prototype.put = function () {
        // A full disk shows twice, in the aborted transaction and in the error thrown, and the
        // code under test has to cope with both.
        this.transaction.abort();
        throw new DOMException('full', 'QuotaExceededError');
      }),
  ],
] as const)
  test(`a journal that ${what} keeps nobody waiting, and brings nothing old back`, async ({
    page,
    context,
    start,
  }) => {
    await start(page);
    await keep(page, { pin: '1', token: 'secret' });
    const broken = await context.newPage();
    await broken.addInitScript(breakIt);
    // The picture has pin "1" and the journal gets "2". The broken window cannot reach the journal
    // and goes on to "4", so when a working page starts afterwards, neither the "2" nor the
    // forgotten token may come back.
    const restore = await cutPower(page);
    await keep(page, { pin: '2' });
    await restore();
    const startedAt = performance.now();
    await start(broken);
    await keep(broken, { pin: '3', token: null });
    await keep(broken, { pin: '4' });
    expect(performance.now() - startedAt).toBeLessThan(8_000);
    expect(await read(broken)).toEqual({ pin: '4' });
    await start(page);
    expect(await read(page)).toEqual({ pin: '4' });
    // Polled, because old text may leave the journal a little after `start` has returned.
    await expect.poll(async () => JSON.stringify(await entries(page))).not.toContain('secret');
  });

function entries(page: Page): Promise<{ key: string; number: number; text?: string }[]> {
  return page.evaluate(
    () =>
      new Promise((tell) => {
        // Opened without a version, which takes the database as it is. `start` must have run
        // before, as the transaction throws where there is no `entries` store.
        indexedDB.open('kavro').onsuccess = (event) => {
          const database = (event.target as IDBOpenDBRequest).result;
          const all = database.transaction('entries').objectStore('entries').getAll();
          all.onsuccess = () => tell(all.result as never);
        };
      }),
  );
}
