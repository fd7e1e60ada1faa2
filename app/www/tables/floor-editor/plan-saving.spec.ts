/*
 * Runs PlanSaving together with the real drawing and adding services against a server whose
 * answers each test gives by hand. Most tests open a room first and then decide in which order the
 * room, the plan and the refusals arrive, since that order is what they are about. Starting the
 * bed anew while localStorage stays stands for a reload.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { AuthService } from '../../core/session/auth.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskNews } from '../desks/desk-news';
import { FloorPlanService } from '../floor/floor-plan.service';
import { SaloonService } from '../saloons/saloon.service';
import { settle, tablesBed } from '../testing/tables-bed';
import { FloorAdding } from './floor-adding';
import { FloorDrawing } from './floor-drawing';
import { PlanSaving } from './plan-saving';

const desk = { _id: 'd', name: 'Masa 1' };
const room = { _id: 'a', name: 'Salon', desks: [desk] };
const table = { id: '1', desk_id: 'd', shape: 'square', x: 100, y: 100 };
const plan = { version: 3, tables: [table] };
const [get, save] = ['/floor_plan/get', '/floor_plan/save'];

let bed: ReturnType<typeof tablesBed>;
let drawing: FloorDrawing;
let saving: PlanSaving;

/**
 * Without a saved plan the answer carries null and a false status. The load is not awaited,
 * because it waits for the two answers given here.
 */
async function open(saved: object | null = plan): Promise<void> {
  void saving.load('a');
  await bed.answer('/saloon/get', room);
  await bed.answer(get, saved, !!saved);
  TestBed.tick();
}

/** The same person at the same till, after a reload. */
function start(): void {
  bed = tablesBed(FloorDrawing, FloorAdding, PlanSaving);
  drawing = TestBed.inject(FloorDrawing);
  saving = TestBed.inject(PlanSaving);
}
beforeEach(start);

const addTable = () => TestBed.inject(FloorAdding).addTable('square');
const deskNames = () => [...drawing.desksById().values()].map(({ now }) => now().name);

// The room is held from the call of save() until the new plan is applied, so the two later calls
// of addTable change nothing and two tables remain.
it('holds the drawing until the saved plan has taken its place', async () => {
  await open();
  addTable();
  const [name] = Object.values(drawing.draft().newDesks);
  void saving.save();
  addTable();
  // The server keeps the ids of the tables but gives the new desk an id of its own, here 'new'.
  const tables = drawing.draft().tables.map((each) => ({ ...each, desk_id: each.id === '1' ? 'd' : 'new' }));
  await bed.answer(save, { plan: { ...plan, version: 4, tables } });
  addTable();
  expect([drawing.draft().tables.length, drawing.isDirty()]).toEqual([2, true]);
  // The room does not come, but its new desk keeps its name, and its table its place.
  bed.server.match(({ url }) => url.endsWith('/saloon/get'))[0].error(new ProgressEvent('error'));
  await settle();
  expect([drawing.isDirty(), saving.saving(), drawing.draft().version]).toEqual([false, false, 4]);
  expect(deskNames()).toEqual(['Masa 1', name]);
});

// The other room already has a desk with the prefix and 1, so the new one gets 2.
it('gives a new table no name that one in another room has', async () => {
  Object.assign(TestBed.inject(SaloonService), { saloons: signal([{ _id: 'a' }, { _id: 'b', type: '' }]) });
  void saving.load('a');
  const prefix = TestBed.inject(FloorAdding).defaultNamePrefix('square');
  await settle();
  const garden = { _id: 'b', name: 'Bahçe', desks: [{ _id: 'x', name: `${prefix}1` }] };
  // Both rooms are asked for at the same path, and only the parameter tells them apart.
  for (const asked of bed.server.match(({ url }) => url.endsWith('/saloon/get')))
    asked.flush({ status: true, data: asked.request.params.get('saloon_id') === 'b' ? garden : room });
  await bed.answer(get, plan);
  addTable();
  expect(deskNames()).toEqual(['Masa 1', `${prefix}2`]);
});

// A known code has its own text, an unknown one of the same family gets the general text, and a
// plain sentence of the server is shown as it is.
it.each([
  ['FLOOR_PLAN_DESK_NAME_TAKEN', 'FLOOR_PLAN.ERRORS.DESK_NAME_TAKEN'],
  ['FLOOR_PLAN_SOMETHING', 'FLOOR_PLAN.ERRORS.SAVE_FAILED'],
  ['Lisansınız bitti', 'Lisansınız bitti'],
])('says why a plan was not saved: %s', async (message, text) => {
  await open();
  addTable();
  void saving.save();
  await settle();
  bed.server.match(({ url }) => url.endsWith(save))[0].flush({ status: false, message });
  await settle();
  expect(bed.told.at(-1)).toBe(text);
  expect(drawing.isDirty()).toBe(true);
});

// The draft was drawn on version 3 and the server now has 5. The draft keeps its 3, which is how
// the difference is noticed.
it('brings back what was not saved, and knows that somebody else was faster', async () => {
  await open();
  addTable();
  // Runs the effect that writes the draft to the device; without it there would be nothing to
  // bring back.
  TestBed.tick();
  TestBed.resetTestingModule();
  start();
  await open({ ...plan, version: 5 });
  expect(drawing.draft()).toMatchObject({ version: 3, tables: [{ id: '1' }, {}] });
  expect([drawing.isDirty(), saving.remoteChanged()]).toEqual([true, true]);
  // The kept draft was laid over the server's plan as one step, so a single undo leads to version
  // 5.
  drawing.undo();
  expect([drawing.isDirty(), saving.remoteChanged()]).toEqual([false, false]);
  void TestBed.inject(FloorPlanService).catchUp('another room');
  TestBed.tick();
  // The plan of this room is asked for again, though nobody loads it here, and version 6 is
  // noticed against the 5 on the screen.
  await bed.answer(get, { ...plan, version: 6 });
  expect(saving.remoteChanged()).toBe(true);
});

it('takes over what a window has left behind, and nothing from one in which somebody still draws', async () => {
  const drawn = (x: number) => JSON.stringify({ ...plan, tables: [{ ...table, x }] });
  // This sign of life is what makes the window 'other' count as alive; 'gone' has none.
  localStorage.setItem('kavro-window-other', String(Date.now()));
  localStorage.setItem('kavro.floor.draft:a:other', drawn(200));
  localStorage.setItem('kavro.floor.draft:a:gone', drawn(300));
  await open();
  expect(drawing.draft().tables).toMatchObject([{ x: 300 }]);
  // With nothing left unsaved the effect removes this window's own draft. The one of 'gone' went
  // when it was taken over, and that of 'other' was never touched.
  drawing.undo();
  TestBed.tick();
  expect(Object.keys(localStorage).filter((key) => key.includes('draft'))).toEqual([
    'kavro.floor.draft:a:other',
  ]);
});

// A plan that could not be read must not be mistaken for a room without a plan, neither on opening
// nor on overwriting.
it('opens on no plan that the server has not shown, and replaces none that was not read', async () => {
  const refuse = async (path: string, answer: object) => {
    await settle();
    bed.server.match(({ url }) => url.endsWith(path))[0].flush({ status: false, ...answer });
    await settle();
  };
  void saving.load('a');
  await bed.answer('/saloon/get', room);
  await refuse(get, {});
  expect(saving.loadError()).toBe('FLOOR_PLAN.EDITOR.LOAD_FAILED');

  await open();
  addTable();
  void saving.save();
  await refuse(save, { message: 'FLOOR_PLAN_VERSION_CONFLICT', data: { current_version: 5 } });
  await refuse(get, {});
  // The failed read leaves the conflict standing, so the person can choose again.
  void saving.overwriteTheirs();
  await refuse(get, {});
  expect([saving.conflictVersion(), bed.told.at(-1)]).toEqual([5, 'FLOOR_PLAN.EDITOR.LOAD_FAILED']);
  void saving.overwriteTheirs();
  await bed.answer(get, { ...plan, version: 6 });
  const [overwriting] = bed.server.match(({ url }) => url.endsWith(save));
  // The version just read is the base, not the 3 of the draft or the 5 of the conflict. Without
  // force a still later save by somebody else is refused again.
  expect(overwriting.request.body).toMatchObject({ base_version: 6, force: false });
});

it('asks before somebody goes, but not when the till is locked', async () => {
  await open();
  expect(await saving.canLeave()).toBe(true);
  addTable();
  // Not awaited, because the question has to be answered first.
  const leaving = saving.canLeave();
  TestBed.inject(ConfirmService).answer(false);
  expect(await leaving).toBe(false);
  // With nobody logged in there is no question, although the drawing is still dirty.
  TestBed.inject(AuthService).clearCurrentPersonnel();
  expect(await saving.canLeave()).toBe(true);
});

it('brings over an older plan, without the desks of the tables that it replaces', async () => {
  // Scaled, y is 1200 and the side 60, so the table ends at 1260, far below a room 800 high. The
  // room grows to 1280 for it.
  const items = [{ deskId: 'd', x: 70, y: 1400, w: 70, h: 70 }];
  localStorage.setItem('table-layout-v2:a', JSON.stringify({ items }));
  await open(null);
  addTable();
  saving.importLegacy();
  expect(drawing.draft()).toMatchObject({ tables: [{ desk_id: 'd', x: 60, y: 1200 }], newDesks: {} });
  expect(drawing.draft()).toMatchObject({ width: 1200, height: 1280 });
  // Tables, new desks and height come back together, since the import is one step.
  drawing.undo();
  expect(drawing.draft().height).toBe(800);
  expect(Object.keys(drawing.draft().newDesks)).toHaveLength(1);
});

// The desk was free when the room was opened and is held only in the answer that save() asks for
// before deleting.
it('saves no plan that deletes a table at which a waiter takes the first order', async () => {
  await open();
  drawing.mutate((draft) => ({ ...draft, tables: [], deletedDesks: ['d'] }));
  void saving.save();
  await bed.answer('/saloon/get', { ...room, desks: [{ ...desk, status: 1, locked_by: 'Can' }] });
  TestBed.inject(DeskNews).holderSaid('d', { till: 'other', since: 0 });
  await settle();
  expect(bed.told.at(-1)).toBe('TABLES.DESKS_IN_USE');
  expect(bed.server.match(({ url }) => url.endsWith(save))).toEqual([]);
  // The early return still releases the drawing, and nothing drawn is lost.
  expect([drawing.isDirty(), saving.saving()]).toEqual([true, false]);
});
