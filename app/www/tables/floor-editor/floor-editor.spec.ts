/*
 * Exercises undo and redo, the adding of tables and objects, and the fields of a selected element,
 * through the services alone. Before each test a new bed is filled with one room: a table for desk
 * `a`, a wall, and desk `b`, which has no table. The tests act through `FloorAdding`,
 * `ElementFields` or the drawing itself, then read the outcome from the signals of `FloorDrawing`.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it } from 'vitest';
import { Desk, readDesk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { readFloorPlan } from '../floor/floor-plan';
import { tablesBed } from '../testing/tables-bed';
import { ElementFields } from './element-fields';
import { FloorAdding } from './floor-adding';
import { draftOf, isTable, without } from './floor-draft';
import { FloorDrawing } from './floor-drawing';

let drawing: FloorDrawing;
let adding: FloorAdding;
let told: unknown[];

beforeEach(() => {
  ({ told } = tablesBed(FloorDrawing, FloorAdding, ElementFields));
  const prefixes = { TABLE: 'Masa', STOOL: 'Tabure' };
  TestBed.inject(Translations).use('tr', { FLOOR_PLAN: { DEFAULT_NAME_PREFIX: prefixes } });
  drawing = TestBed.inject(FloorDrawing);
  adding = TestBed.inject(FloorAdding);
  // Called Masa 4 and Masa 5, so that a new name shows whether the count goes on from the highest
  // or begins again at 1.
  const desks = ['a', 'b'].map((_id, i) => readDesk({ _id, name: `Masa ${i + 4}` }) as Desk);
  drawing.roomDesks.set(desks);
  const tables = [{ id: '1', desk_id: 'a', shape: 'square', x: 100, y: 100 }];
  const objects = [{ id: '2', type: 'wall', x: 500, y: 100, w: 300, h: 12 }];
  // Draft and saved plan become the same record and the history is emptied, so a test begins with
  // nothing to save or undo.
  drawing.restart(draftOf(readFloorPlan({ version: 3, tables, objects })));
});

/**
 * Saved desks first, then new ones, with or without a table: Masa 5 is expected below though
 * nothing stands for it.
 */
const names = () => [...drawing.desksById().values()].map(({ now }) => now().name);
const places = () => drawing.draft().tables.map(({ x, y }) => [x, y]);

describe('the way back', () => {
  it('takes back and repeats one step after the other, and knows when nothing is left to save', () => {
    adding.addTable('square');
    adding.addObject('plant');
    drawing.undo();
    drawing.undo();
    expect([drawing.isDirty(), drawing.canUndo(), drawing.selectedKeys()]).toEqual([false, false, []]);
    drawing.redo();
    expect(drawing.draft().tables).toHaveLength(2);
    // What changes nothing leaves the steps that were taken back.
    drawing.mutate((draft) => ({ ...draft }));
    // The copy equals the draft before it, so `pushHistory` returns before it would clear the
    // steps to redo.
    expect(drawing.canRedo()).toBe(true);
    adding.addTable('round');
    expect(drawing.canRedo()).toBe(false);
  });

  it('is fifty steps long', () => {
    drawing.select(['t:1']);
    for (let i = 0; i < 51; i++) drawing.nudge({ x: 1, y: 0 });
    for (let i = 0; i < 60; i++) drawing.undo();
    // 51 nudges take x from 100 to 151, but only the last 50 earlier drafts are kept, 101 to 150.
    // The ten undos beyond them do nothing.
    expect(places()).toEqual([[101, 100]]);
  });

  it('counts a drag, and a key that is held, as one', () => {
    drawing.select(['t:1']);
    for (const x of [110, 120])
      drawing.drag((draft) => ({ ...draft, tables: draft.tables.map((table) => ({ ...table, x })) }));
    // A key that is pressed meanwhile would take the ground from under it.
    drawing.undo();
    // The undo above was ignored, as a drag was running. Dropping records the draft from before
    // the first move, with x at 100, as one step.
    drawing.drop();
    // The first press is a step of its own. The two repeats find the draft just as the last nudge
    // left it and join that step, so one undo takes y from 130 back to 100.
    for (const isHeldKey of [false, true, true]) drawing.nudge({ x: 0, y: 10 }, isHeldKey);
    expect(places()).toEqual([[120, 130]]);
    drawing.undo();
    expect(places()).toEqual([[120, 100]]);
    drawing.undo();
    expect(places()).toEqual([[100, 100]]);
  });
});

describe('new things', () => {
  it('count on from the names that are there, and look for a free place', () => {
    adding.addTable('square');
    adding.addTable('square');
    expect(names()).toEqual(['Masa 4', 'Masa 5', 'Masa 6', 'Masa 7']);
    const [, first, second] = places();
    expect(first).toEqual([560, 360]);
    expect(second).not.toEqual(first);
    // Stools have their own prefix, so their count begins at 1. The place given is not the corner:
    // 600, 400 leads to 580, 380.
    adding.addTable('stool', { x: 600, y: 400 });
    expect(names().at(-1)).toBe('Tabure 1');
    expect(places().at(-1)).toEqual([580, 380]);
    // Also where there is none, they can be told apart.
    for (let i = 0; i < 40; i++) adding.addTable('oval');
    // Compared as strings, since a `Set` would take two arrays with the same numbers for different
    // places.
    expect(new Set(places().map(String)).size).toBe(places().length);
  });

  it('leave the names of tables for the moment to these, which are on no plan', () => {
    const forTheMoment = readDesk({ _id: 'c', name: 'Masa 9', temp: true }) as Desk;
    drawing.roomDesks.update((desks) => [...desks, forTheMoment]);
    adding.addTable('square');
    // Masa 9 cannot be placed and is not listed, yet its number is taken, so the next is 10.
    expect(names()).toEqual(['Masa 4', 'Masa 5', 'Masa 10']);
    expect(drawing.unplacedDesks().map(({ name }) => name)).toEqual(['Masa 5']);
  });

  it('are copied with a desk of their own', () => {
    drawing.select(['t:1', 'o:2']);
    adding.duplicateSelected();
    expect(names()).toEqual(['Masa 4', 'Masa 5', 'Masa 6']);
    expect(places()).toEqual([
      [100, 100],
      [130, 130],
    ]);
    expect(drawing.selected()).toHaveLength(2);
  });

  it('come in rows, until there is no room', () => {
    const many = { shape: 'rect', count: 99, seats: 0, prefix: 'T' } as const;
    drawing.restart(draftOf(null));
    expect(adding.bulkAdd(many)).toBe(true);
    // Fewer than the 99 asked for still counts as success; only a call that finds no place at all,
    // as the second one, returns false.
    expect(drawing.draft().tables).toHaveLength(24);
    expect([names().at(-1), drawing.draft().tables[0].seats]).toEqual(['T24', 1]);
    expect(adding.bulkAdd(many)).toBe(false);
    expect(told).toHaveLength(2);
    drawing.restart(draftOf(null));
    adding.bulkAdd({ ...many, count: 2, prefix: ' ' });
    // A blank prefix gives way to the translated one, and the count goes on from the saved desks
    // although none has a table here.
    expect(names()).toEqual(['Masa 4', 'Masa 5', 'Masa 6', 'Masa 7']);
  });
});

it('deletes a saved desk only when it shall, and a new one with its table', () => {
  adding.addTable('square');
  const all = drawing.draft().tables.map(({ id }) => `t:${id}`);
  // `without` returns another draft and leaves the drawing as it is, so the mutation below still
  // finds both tables.
  expect(without(drawing.draft(), all, false)).toMatchObject({ tables: [], newDesks: {}, deletedDesks: [] });
  drawing.mutate((draft) => without(draft, all, true));
  expect(drawing.draft().deletedDesks).toEqual(['a']);
  // Desk `a` has lost its table too, but a desk marked as deleted is not offered for placing
  // again.
  expect(drawing.unplacedDesks().map(({ _id }) => _id)).toEqual(['b']);
});

describe('the fields', () => {
  let fields: ElementFields;
  beforeEach(() => (fields = TestBed.inject(ElementFields)));
  // Read anew at every call, since a change puts another record in the place of the old one.
  const element = () => drawing.selected()[0];

  // The square is 80 wide with its middle at 140, so at 125 it would begin at 77.5, which is
  // rounded to 78.
  it.each([
    ['a square stays one, about its middle', 't:1', '125', { w: 125, h: 125, x: 78 }],
    ['a table can be taken hold of', 't:1', '', { w: 30, h: 30 }],
    ['no table is larger than a room', 't:1', '9999', { w: 2000 }],
    ['a wall may be thin', 'o:2', '1', { w: 4, h: 12 }],
    ['what is no number changes nothing', 'o:2', 'x', { w: 300 }],
  ])('%s', (_, key, typed, expected) => {
    drawing.select([key]);
    fields.setSize('w', typed);
    expect(element()).toMatchObject(expected);
  });

  it('make a stool of a table, and a table of a stool', () => {
    drawing.select(['t:1']);
    fields.setRotation('-30');
    fields.setShape('stool');
    expect(element()).toMatchObject({ w: 45, h: 45, seats: 1, chairs: false, rot: 330 });
    fields.setShape('square');
    // The size follows the shape, but the single seat and the missing chairs of the stool stay.
    expect(element()).toMatchObject({ w: 80, seats: 1, chairs: false });
  });

  it('name new desks, and take no colour that is none', () => {
    adding.addTable('square');
    const table = element();
    const deskId = isTable(table) ? table.desk_id : '';
    for (const name of [' Pencere ', ' ']) fields.setNewDeskName(deskId, name);
    // Desk `a` is saved already, so its name is not changed from here.
    fields.setNewDeskName('a', 'Kapı');
    expect(names()).toEqual(['Masa 4', 'Masa 5', 'Pencere']);
    fields.setColor('teal');
    expect(element().color).toBe('teal');
    fields.setColor('url(x)');
    // A refused colour clears the one before; teal does not stay.
    expect(element().color).toBeNull();
  });
});
