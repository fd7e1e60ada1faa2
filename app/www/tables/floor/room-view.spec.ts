/*
 * Checks when a room shows as its plan and when as a grid, with the real services running against
 * a faked server. Cases open a room first, then start a load, answer its request by hand and read
 * the mode and the choice that result. Several of them guard one rule: a plan that arrives late
 * must not switch the screen of somebody at work.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { SaloonService } from '../saloons/saloon.service';
import { tablesBed } from '../testing/tables-bed';
import { FloorPlanService } from './floor-plan.service';
import { RoomView } from './room-view';

let bed: ReturnType<typeof tablesBed>;
let view: RoomView;
beforeEach(() => {
  bed = tablesBed();
  view = TestBed.inject(RoomView);
});

/** Opens a room of this type, in a business with these settings, for somebody with these rights. */
async function open(room: object, floor_plan: object, rights: object): Promise<void> {
  // Settings and rights are in place before the room is fetched. The fetch is not awaited, because
  // it waits for the two answers given below.
  const storage = TestBed.inject(TokenStorageService);
  storage.setRest({ _id: 'r1', settings: { floor_plan } });
  storage.setPersonnel({ email: 'Ayşe', ...rights });
  void TestBed.inject(SaloonService).fetchSaloons();
  await bed.answer('/saloon/get_saloons', [{ _id: 'a', name: 'Salon', ...room }]);
  await bed.answer('/saloon/get', { _id: 'a', name: 'Salon', desks: [], ...room });
}

/**
 * The side decides whether the plan passes the size check; 80 does in these cases and 30 does not,
 * unless it is enlarged to fill the screen.
 */
const tables = (side: number) => ({ version: 1, tables: [{ id: 't', desk_id: 'd', w: side, h: side }] });
const may = { kroki_duzenle: true };

it.each([
  ['large enough for fingers', tables(80), {}, {}, 'floor', true],
  ['too small for them', tables(30), { fill_screen: false }, {}, 'grid', true],
  ['too small, but the business wants plans', tables(30), { default_view: 'floor' }, {}, 'floor', true],
  ['not wanted first', tables(80), { default_view: 'grid' }, {}, 'grid', true],
  ['not wanted at all', null, { enabled: false }, may, 'grid', false],
  ['not drawn yet', null, { default_view: 'floor' }, {}, 'grid', false],
  ['not drawn yet, for somebody who may draw it', null, {}, may, 'grid', true],
])('a plan that is %s', async (_, plan, settings, rights, mode, hasChoice) => {
  // Loading stays pending until its request is answered. With plans turned off there is no room
  // id, so the load ends without asking and there is nothing to answer.
  await open({}, settings, rights);
  const loading = view.load();
  if (!('enabled' in settings)) await bed.answer('/floor_plan/get', plan);
  await loading;
  expect([view.mode(), view.hasChoice()]).toEqual([mode, hasChoice]);
});

it('chooses anew when the tables are opened in a larger window', async () => {
  // Leaves 368 pixels for the plan once the 32 around it are taken off. The frame is measured by
  // load, so the wider window counts from the second load on.
  vi.stubGlobal('innerWidth', 400);
  await open({}, { fill_screen: false }, {});
  const loading = view.load();
  await bed.answer('/floor_plan/get', tables(80));
  await loading;
  expect(view.mode()).toBe('grid');
  vi.unstubAllGlobals();
  expect(view.mode()).toBe('grid');
  await view.load();
  expect(view.mode()).toBe('floor');
});

it('remembers what was chosen, and leads to the first plan of a room', async () => {
  await open({}, {}, may);
  const loading = view.load();
  await bed.answer('/floor_plan/get', null);
  await loading;
  // Without a plan, the mode follows this choice alone, and choosing the grid takes it back. The
  // choice is also stored for the device, which is why the grid stays when a plan large enough
  // arrives.
  view.choose('floor');
  expect(view.mode()).toBe('floor');
  view.choose('grid');
  void TestBed.inject(FloorPlanService).loadPlan('a', { force: true });
  await bed.answer('/floor_plan/get', tables(80));
  expect(view.mode()).toBe('grid');
});

it('has no plans for online platforms', async () => {
  await open({ type: 'getir' }, { default_view: 'floor' }, may);
  // A room with a type gets no room id, so the load must end without a request; the verify at the
  // end would report one left open.
  await view.load();
  expect([view.mode(), view.hasChoice()]).toEqual(['grid', false]);
  bed.server.verify();
});

it('says when a plan did not come, and asks again by itself', async () => {
  await open({}, { default_view: 'floor' }, {});
  const loading = view.load();
  // The mode at the moment of failure is kept. The retry then fills in the plan, and that alone
  // ends the failed state.
  bed.server.match(({ url }) => url.endsWith('/floor_plan/get'))[0].error(new ProgressEvent('error'));
  await loading;
  expect([view.mode(), view.hasFailed()]).toEqual(['floor', true]);
  await bed.answer('/floor_plan/get', tables(80));
  expect(view.hasFailed()).toBe(false);
});

it('offers a plan that comes late, and leaves the grid to whoever works there', async () => {
  await open({}, {}, {});
  const loading = view.load();
  // A refusal counts as a failed load too, so the grid is kept although the late plan would fit;
  // choosing by hand lifts that.
  bed.server.match(({ url }) => url.endsWith('/floor_plan/get'))[0].flush({ status: false });
  await loading;
  expect([view.mode(), view.hasChoice()]).toEqual(['grid', false]);
  await bed.answer('/floor_plan/get', tables(80));
  expect([view.mode(), view.hasChoice()]).toEqual(['grid', true]);
  view.choose('floor');
  expect(view.mode()).toBe('floor');
});
