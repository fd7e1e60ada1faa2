/*
 * Checks that LiveDesks wakes no more readers than it must, and that it goes by the order in which
 * questions left, not by the order in which answers came.
 */
import { effect } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { readDesk } from '../../checks/desk';
import { LiveDesks } from './live-desks';

it('wakes only those who look at a desk that changed', () => {
  const live = TestBed.inject(LiveDesks);
  const line = { price: 120, count: 2, printer: 'Mutfak', recete: { recete: [{ name: 'soğan' }] } };
  const desks = Array.from({ length: 400 }, (_, i) =>
    readDesk({ _id: `d${i}`, status: 2, adisyon: { items: Array(8).fill(line) } }),
  ).filter((desk) => desk !== null);
  live.show(desks, live.ask());

  const drawn = new Map<string, number>();
  let grids = 0;
  TestBed.runInInjectionContext(() => {
    effect(() => void (live.all() && grids++));
    for (const { _id, now } of live.all())
      effect(() => void (now() && drawn.set(_id, (drawn.get(_id) ?? 0) + 1)));
  });
  TestBed.tick();
  // The first run of each effect has drawn every desk, so that is forgotten here; `grids` keeps
  // its 1.
  drawn.clear();

  for (let i = 0; i < 1000; i++) {
    live.setStatus(`d${i % 10}`, 1 + (i % 3), '');
    TestBed.tick();
  }
  expect([...drawn.keys()].sort()).toEqual(Array.from({ length: 10 }, (_, i) => `d${i}`));

  // A reload with one new check.
  drawn.clear();
  // The clones are new objects with the same content, so only a comparison by content keeps the
  // other desks quiet.
  const reloaded = live.all().map(({ now }) => structuredClone(now()));
  reloaded[7] = { ...reloaded[7], name: 'Masa 7' };
  live.show(reloaded, live.ask());
  TestBed.tick();
  expect([...drawn.keys()]).toEqual(['d7']);
  // The entries are still the same objects in the same order, so show() does not set the list
  // anew.
  expect(grids).toBe(1);
});

it('keeps a newer desk when an older answer comes late', () => {
  const live = TestBed.inject(LiveDesks);
  const named = (name: string) => readDesk({ _id: 'd', name })!;
  const [first, second] = [live.ask(), live.ask()];
  live.show([named('new')], second);
  // `first` is the lower number, and update() drops an answer whose number is below the entry's.
  live.merge(named('old'), first);
  expect(live.find('d')?.name).toBe('new');
});
