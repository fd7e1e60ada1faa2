/*
 * Runs MenuJobs against a test server whose answers can be spoiled, and reads the outcome from the
 * job of a place and from the toasts. Before each test the server, the page injector and the
 * service are made anew, so neither jobs nor toasts carry over. A test plants its faults first,
 * then starts a menu while time is sped up, and looks at the job once the start has settled.
 */
import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { MenuService } from '../../core/menus/menu.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { MenuJobs } from './menu-jobs';
import { MenuPlace } from './menu-roads';
import { countMenu, flattenMenuForPlatform } from './platform-menu';

/**
 * Stands for the road on which the platform's menu comes here; the branch below is the other way
 * round, and needs a chain as well as a code.
 */
const store: MenuPlace = { platform: 'trendyol', code: '4021', name: 'Galata', text: 'Store code 4021' };
const branch: MenuPlace = { ...store, platform: 'deliveryhero', code: 'ys-1', chain: 'ys-lale' };

let bed: ServerBed;
let page: EnvironmentInjector;
let jobs: MenuJobs;

beforeEach(async () => {
  bed = await serverBed();
  // MenuJobs gets an injector of its own below that of TestBed, so that a test can destroy the
  // page and leave the rest running.
  page = createEnvironmentInjector([MenuJobs], TestBed.inject(EnvironmentInjector));
  jobs = page.get(MenuJobs);
  await bed.control('platforms/trendyol', { on: true });
});

const start = (place = store) => whileTimeFlies(() => jobs.start(place), 30);
/**
 * A GET fault lands on the status path and a POST fault on the start path, so the method alone
 * picks which half of a job is spoiled.
 */
const spoil = (method: string, fault: object, path = '/trendyol/menu/sync') =>
  bed.control('faults', { method, path: method === 'GET' ? `${path}/status` : path, ...fault });
const answers = (data: object, status = true) => ({ status: 200, body: { status, data } });

it('brings a menu, whatever the line does meanwhile', async () => {
  await spoil('GET', { kind: 'refuse' });
  await spoil('GET', { status: 502, after: 1 });
  await start();
  expect(jobs.jobOf(store)).toMatchObject({ status: 'done', total: 5, processed: 5, message: '' });
  expect(bed.toasts).toEqual(['SETTINGS.PLATFORM_PAGE.MENU_SYNC_DONE_N']);
  const menus = await TestBed.inject(MenuService).fetchMenus();
  expect(
    flattenMenuForPlatform(menus).filter((item) => item.category_name === 'Uber Eats Trendyol Go'),
  ).toHaveLength(5);
});

it('sends the menu of the till, and nothing while that is empty', async () => {
  // The menus have not been read yet, so the flattened list is empty and start returns before it
  // shows a job.
  await start(branch);
  expect([jobs.jobOf(branch), bed.toasts]).toEqual([undefined, ['SETTINGS.PLATFORM_PAGE.MENU_EMPTY']]);
  const menus = await TestBed.inject(MenuService).fetchMenus();
  const kebap = flattenMenuForPlatform(menus).find(({ name }) => name === 'Adana Kebap');
  expect(kebap).toMatchObject({ price: 590 });
  await start(branch);
  const { products } = countMenu(menus);
  expect(jobs.jobOf(branch)).toMatchObject({ status: 'done', total: products, processed: products });
});

// With 120 in total, 118 processed and 3 failed, a finished job is shown as 120 processed, since
// the larger of 118 and 120 is taken.
it.each([
  [
    'counts what did not arrive',
    answers({ status: 'completed_with_errors', total_count: 120, processed_count: 118, failed_count: 3 }),
    { status: 'done', processed: 120, failed: 3 },
    'SETTINGS.PLATFORM_PAGE.MENU_SYNC_DONE_N',
  ],
  [
    'tells why the platform refuses it',
    answers({ status: 'failed', message: 'No such store' }),
    { status: 'failed', message: 'No such store' },
    'No such store',
  ],
])('%s, also when that is the first answer', async (_, answer, job, toast) => {
  // The answer to the start is already the end of the job, so it must be told from there, without
  // asking for the status.
  await spoil('POST', answer);
  await start();
  expect(jobs.jobOf(store)).toMatchObject(job);
  expect(bed.toasts).toEqual([toast]);
});

// An answer without data counts as a start that failed, while a lost answer is only unsure,
// because the server may have taken the job.
it.each([
  ['POST', answers({}, false), 'MENU_SYNC_START_FAILED'],
  ['POST', { status: 200, body: { status: true } }, 'MENU_SYNC_START_FAILED'],
  ['POST', { kind: 'lose-answer' }, 'MENU_START_UNSURE'],
  ['GET', { status: 200, body: { status: false, reason: 'JOB_GONE' } }, 'MENU_SYNC_STATUS_FAILED'],
])('%s answered with %j ends it: %s', async (method, fault, message) => {
  await spoil(method, fault);
  await start();
  expect(jobs.jobOf(store)).toMatchObject({
    status: 'failed',
    message: `SETTINGS.PLATFORM_PAGE.${message}`,
  });
  // These failures stand in the job alone; a toast about the end comes only when the server itself
  // reports the job as over.
  expect(bed.toasts).toEqual([]);
});

it('follows each menu by itself, none twice, and none when its page has gone', async () => {
  const other = { ...store, code: '' };
  await start(other);
  expect([jobs.jobOf(other), bed.toasts]).toEqual([undefined, ['SETTINGS.PLATFORM_PAGE.STORE_REQUIRED']]);
  await whileTimeFlies(async () => {
    const first = jobs.start(store);
    // Returns at once, because the first call has marked the place as sending before it waits for
    // the server.
    await jobs.start(store);
    expect(jobs.isBusy(store)).toBe(true);
    page.destroy();
    await first;
  }, 30);
  // The one toast is the earlier STORE_REQUIRED; the job whose page was destroyed adds none.
  expect(bed.toasts).toHaveLength(1);
  const sent = await bed.control<{ method: string; path: string }[]>('requests');
  expect(sent.filter(({ path }) => path === '/trendyol/menu/sync')).toHaveLength(1);
});
