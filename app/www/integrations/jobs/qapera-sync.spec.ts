/*
 * Tests the bulk job of the dock service from its start to its end, across a broken line, a reload
 * and a change of user. Each test signs in to the test server and takes ids from the first
 * category of its menus. The outcome is read from the state, the toasts and the device's storage.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { MenuService } from '../../core/menus/menu.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { rightKey } from '../../../../local-server/outside-services';
import { QaperaBulkSyncDockService } from './qapera-bulk-sync-dock.service';

const SAYS = 'QAPERA_SYNC_DOCK.SERVICE.';
const status = '/qapera/sync_products_bulk_status';

let bed: ServerBed;
let ids: string[];
/**
 * Looked up at each call, so that no test holds on to an instance from before a reload.
 */
const dock = () => TestBed.inject(QaperaBulkSyncDockService);

beforeEach(async () => {
  bed = await serverBed();
  await bed.ask('/qapera/login', { email: 'a@b.c', password: rightKey, location_api: '7' });
  const menus = await TestBed.inject(MenuService).fetchMenus();
  ids = menus[0].sub_categories[0].products.slice(0, 3).map(({ _id }) => _id);
});

it('sends each product once, and goes on through a line that breaks', async () => {
  await bed.control('faults', { path: status, kind: 'refuse', times: 2 });
  const [a, b] = ids;
  // Of the five entries two remain: the padded copy is the same id as the first, and the empty and
  // undefined ones fall out. Hence the total of 2.
  await whileTimeFlies(() => dock().start([a, ` ${a} `, '', undefined, b]), 30);
  expect(dock().state()).toMatchObject({ status: 'completed', total: 2, success: 2, minimized: true });
  expect(bed.toasts).toEqual([`${SAYS}DONE`]);
  dock().close();
  // Closing a finished job clears the record on the device, but the ids that were sent must
  // outlast it.
  expect([dock().state(), localStorage.getItem('qapera_bulk_sync_dock_state')]).toEqual([null, null]);
  // Whoever sends all once more sends the others.
  expect([...dock().sentIds()]).toEqual([a, b]);
});

it('is followed again after a reload, and by nobody else', async () => {
  // Not awaited, because the promise settles only at the end of the job; the poll below waits just
  // until the server has given an id.
  void dock().start(ids);
  await expect.poll(() => dock().state()?.jobId).toBeTruthy();
  await dock().start(ids);
  // The job still runs, so closing only folds the card and isActive stays true.
  dock().close();
  expect([dock().isActive(), bed.toasts]).toEqual([true, [`${SAYS}ALREADY_RUNNING`]]);
  bed.reload();
  dock().resume();
  await expect.poll(() => dock().isItemProcessing(` ${ids[0]} `)).toBe(true);
  dock().leave();
  // The record still belongs to the former restaurant, so with r2 signed in the state is null.
  TestBed.inject(TokenStorageService).setUser({ email: 'x@y.z', rest_id: 'r2', rest: { _id: 'r2' } });
  expect(dock().state()).toBeNull();
});

// In all three cases no job id comes back, so nothing is followed and the card must open by itself
// with the reason.
it.each([
  ['the server refuses it', { status: 400, body: { status: false, message: 'No' } }, 'No'],
  ['it names no job', { status: 200, body: { status: true } }, `${SAYS}START_FAILED`],
  ['the answer is lost', { kind: 'lose-answer' }, `${SAYS}START_UNSURE`],
])('opens its card when %s', async (_, fault, lastMessage) => {
  await bed.control('faults', { method: 'POST', path: '/qapera/sync_products_bulk', ...fault });
  await dock().start(ids);
  expect(dock().state()).toMatchObject({ status: 'failed', minimized: false, lastMessage });
});

it('says what is wrong with those that were refused, and that a job is unknown', async () => {
  // The message of the last result becomes the text of the card, while the toast only says that
  // part of the job failed.
  const data = {
    job_id: 'j1',
    status: 'completed_with_errors',
    total_count: 8,
    results: [{ message: 'No price' }],
  };
  await bed.control('faults', { path: status, status: 200, body: { status: true, data } });
  await dock().start(ids);
  expect([dock().state()?.lastMessage, bed.toasts]).toEqual(['No price', [`${SAYS}PARTIAL`]]);
  await bed.control('faults', { path: status, status: 200, body: { status: false, message: 'Unknown' } });
  // The former job is over, so this start is not turned away as already running. Here the server
  // does answer, which ends the job instead of leaving it open.
  await dock().start(ids);
  expect(dock().state()).toMatchObject({ status: 'failed', lastMessage: 'Unknown' });
});
