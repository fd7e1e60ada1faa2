/*
 * Runs the floor plan service and the plan reader against a test HTTP server, mostly by playing
 * through lost, late or repeated answers. The bed and the service are set up again before each
 * test, so remembered plans and doubtful saves do not pass from one to the next. A test usually
 * starts a call without awaiting it, answers the request that follows, and then looks at the
 * promise or at the signal of known plans. Awaiting the call before its request is answered would
 * hang the test.
 */
import { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { quickTime, settle, tablesBed } from '../testing/tables-bed';
import { readFloorPlan } from './floor-plan';
import { FloorPlanSave, FloorPlanService } from './floor-plan.service';

let bed: ReturnType<typeof tablesBed>;
let plans: FloorPlanService;
beforeEach(() => {
  bed = tablesBed();
  plans = TestBed.inject(FloorPlanService);
});

const get = '/floor_plan/get';
const save = '/floor_plan/save';
/**
 * Matching also takes the requests off the open list, so a later call finds just those sent since.
 */
const asked = (path: string) => bed.server.match(({ url }) => url.endsWith(path));

it('reads a plan once, whatever form its numbers have, and again when somebody has changed it', async () => {
  // The forced call comes while the first is still running and joins it, so one answer settles
  // both.
  const both = [plans.loadPlan('a'), plans.loadPlan('a', { force: true })];
  const tables = [{ id: 1, desk_id: 'd' }, { w: null }, { w: '120', chairs: false, color: 'url(x)' }];
  await bed.answer(get, { version: 3, tables });
  const [plan] = await Promise.all(both);
  expect(plan).toMatchObject({ width: 1200, height: 800, grid: 10, objects: [] });
  // A missing width takes the default of 80, null becomes 0 through Number(null), and '120'
  // becomes 120. A colour outside the known ones is dropped.
  expect(plan!.tables).toMatchObject([
    { id: '1', w: 80, seats: 2, chairs: true, label: null },
    { w: 0, chairs: true },
    { w: 120, chairs: false, color: null },
  ]);
  expect(await plans.loadPlan('a')).toBe(plan);

  // Neither notice may cause a read: version 3 is the one already held, and the other room was
  // never loaded.
  void plans.handleRemoteUpdate({ saloon_id: 'a', version: 3 });
  void plans.handleRemoteUpdate({ saloon_id: 'never shown', version: 1 });
  await settle();
  bed.server.verify();
  void plans.handleRemoteUpdate({ saloon_id: 'a', version: 4 });
  await bed.answer(get, { version: 4 });
  expect(plans.plans().get('a')?.version).toBe(4);
});

// With the default side of 80, a table at y 900 ends at 980, and 20 units of air make the room
// 1000 high. At x -200 the middle is still outside after sizing, so the table is pushed to 0. At x
// -40 and y 760 the middle lies exactly on the walls, which counts as inside.
it.each([
  ['below the wall', { x: 100, y: 900 }, [1200, 1000], [100, 900]],
  ['before the other one', { x: -200, y: 100 }, [1200, 800], [0, 100]],
  ['half behind one, where somebody put it', { x: -40, y: 760 }, [1200, 800], [-40, 760]],
])('makes room for a table %s', (_, place, size, at) => {
  const plan = readFloorPlan({ tables: [place] })!;
  expect([plan.width, plan.height]).toEqual(size);
  expect([plan.tables[0].x, plan.tables[0].y]).toEqual(at);
});

it('does not keep an answer that is older than the news', async () => {
  void plans.loadPlan('a');
  // The notice waits for the running load, then finds version 1 where 2 was announced and reads
  // again.
  void plans.handleRemoteUpdate({ saloon_id: 'a', version: 2 });
  await bed.answer(get, { version: 1 });
  await bed.answer(get, { version: 2 });
  expect(plans.plans().get('a')?.version).toBe(2);
});

it('asks for a changed plan until it comes', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  void plans.loadPlan('a');
  await bed.answer(get, { version: 1 });
  quickTime();
  void plans.handleRemoteUpdate({ saloon_id: 'a', version: 2 });
  await settle();
  asked(get)[0].error(new ProgressEvent('error'));
  await settle();
  // The failed read is repeated after a pause, which passes here on the faked clock.
  await vi.advanceTimersByTimeAsync(1000);
  await bed.answer(get, { version: 2 });
  expect(plans.plans().get('a')?.version).toBe(2);
});

it('knows a room without a plan from one whose plan did not come', async () => {
  void plans.loadPlan('a');
  await bed.answer(get, null, false);
  // Null is a known answer, so this resolves without a second request.
  expect(await plans.loadPlan('a')).toBeNull();
  const failed = plans.loadPlan('b').catch(() => 'failed');
  await settle();
  asked(get)[0].error(new ProgressEvent('error'));
  expect(await failed).toBe('failed');
  // A failure leaves no entry, so the next showing asks again.
  expect(plans.plans().has('b')).toBe(false);
});

const stool = { id: 't1', desk_id: 'new:1', x: 0, y: 0, w: 45, h: 45, rot: 0 };
const table = { ...stool, seats: 2, chairs: true, shape: 'stool', label: null, color: null };
const drawn: FloorPlanSave = {
  saloonId: 'a',
  baseVersion: 1,
  plan: { width: 1200, height: 800, grid: 10, tables: [table], objects: [] },
  newDesks: [{ temp_id: 'new:1', name: 'Masa 1' }],
};
/**
 * What the server holds once the drawn plan has arrived: the next version, with the temporary desk
 * id replaced.
 */
const saved = { version: 2, tables: [{ ...table, desk_id: 'real' }] };

it('passes on why a plan was not saved', async () => {
  const refused = plans.savePlan(drawn).catch((error: unknown) => error);
  await settle();
  const data = { names: ['Masa 1'] };
  // A code beginning with FLOOR_PLAN_ is a clear refusal, so the service passes it on without
  // reading the plan.
  asked(save)[0].flush({ status: false, message: 'FLOOR_PLAN_DESK_NAME_TAKEN', data });
  expect(await refused).toMatchObject({ code: 'FLOOR_PLAN_DESK_NAME_TAKEN', data });
});

it.each([
  ['whose answer got lost', (request: TestRequest) => request.error(new ProgressEvent('error'))],
  ['that a restarting server has refused', (request: TestRequest) => request.flush({ status: false })],
])('finds out whether a plan was saved %s', async (_, fail) => {
  const saving = plans.savePlan(drawn);
  await settle();
  fail(asked(save)[0]);
  // Both failures leave the outcome open. The service reads the plan, recognises its own tables in
  // it and reports success.
  await bed.answer(get, saved);
  expect((await saving).plan).toMatchObject(saved);
  expect(plans.plans().get('a')?.version).toBe(2);
});

it('goes on from a plan that had arrived unheard, instead of making its desks twice', async () => {
  const lost = plans.savePlan(drawn).catch((error: unknown) => error);
  await settle();
  asked(save)[0].error(new ProgressEvent('error'));
  await settle();
  // With the check failing too, the save stays in doubt and is remembered for the next attempt.
  asked(get)[0].error(new ProgressEvent('error'));
  expect(await lost).toMatchObject({ code: 'FLOOR_PLAN_SAVE_FAILED' });

  // Somebody moves the table and saves again.
  const moved = { ...drawn, plan: { ...drawn.plan, tables: [{ ...table, x: 50 }] } };
  const saving = plans.savePlan(moved);
  await settle();
  const conflict = { status: false, message: 'FLOOR_PLAN_VERSION_CONFLICT', data: { current_version: 2 } };
  asked(save)[0].flush(conflict, { status: 409, statusText: 'Conflict' });
  // The plan read after the conflict has the table at x 0, not 50, so it matches the remembered
  // save and not the new one. The service therefore carries the move over to version 2.
  await bed.answer(get, saved);
  await settle();
  const [again] = asked(save);
  // The desk exists by now, so the repeated save names it by its real id and asks for no new one.
  expect(again.request.body).toMatchObject({
    base_version: 2,
    new_desks: [],
    delete_desks: [],
    plan: { tables: [{ id: 't1', x: 50, desk_id: 'real' }] },
  });
  again.flush({ status: true, data: { plan: { version: 3 } } });
  expect((await saving).plan.version).toBe(3);
});

it('remembers by saloon which view this device has shown last', () => {
  localStorage.setItem('kavro.tables.view_by_saloon', '{"a":"list"}');
  // A stored word that is no view mode counts as no choice.
  expect(plans.getDeviceViewPreference('a')).toBeNull();
  localStorage.setItem('kavro.tables.view_by_saloon', '{"c":"grid"}'); // By another window.
  // The stored record is read again before writing, or the other window's choice for "c" would be
  // lost.
  plans.setDeviceViewPreference('a', 'floor');
  expect(['a', 'b', 'c'].map((id) => plans.getDeviceViewPreference(id))).toEqual(['floor', null, 'grid']);
});
