/*
 * Drives a draft as a cashier would, picking tiles, typing amounts and adding shares until the 70
 * still due is covered. Each test starts with a fresh draft on which 30 is paid already; beginning
 * again switches it to another group.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { PAYMENT_METHODS } from '../../checks/payment-methods';
import { KeypadKey } from '../../shell/keypad/keypad-text';
import { methodTiles } from '../payment-modal/method-tiles';
import { ResumeDraft } from './resume-draft';

let draft: ResumeDraft;
const methods = PAYMENT_METHODS.slice(0, 8);
const begin = (group: 'food' | 'other') =>
  draft.begin({ deskName: '', message: '', remaining: 70, paid: 30, group, methods });
const type = (...keys: KeypadKey[]) => keys.forEach((key) => draft.typeAmount(key));
const tileOf = (group: string) => methodTiles(methods).find((tile) => tile.group === group)!;

beforeEach(() => {
  draft = TestBed.configureTestingModule({ providers: [ResumeDraft] }).inject(ResumeDraft);
  begin('other');
});

it('proposes all that is left, and takes the first figure typed in its place', () => {
  expect([draft.amountText(), draft.isLast()]).toEqual(['70', false]);
  draft.pickTile(tileOf('card'));
  expect(draft.isLast()).toBe(true);
  type('8', '0');
  // 80 is more than the 70 left, so it can't be added.
  expect([draft.amount(), draft.canAdd()]).toEqual([80, false]);
  type('back', 'back', '4', '0');
  expect([draft.canAdd(), draft.isLast()]).toEqual([true, false]);
  // 40 of 70 is covered: the draft proposes the other 30 and wants a method chosen anew.
  draft.addShare();
  expect([draft.amountText(), draft.method()]).toEqual(['30', null]);
  draft.pickTile(tileOf('cash'));
  draft.addShare();
  expect([draft.pays(), draft.isComplete()]).toEqual([
    [
      [1, 40],
      [0, 30],
    ],
    true,
  ]);
  // Takes away the 40 by card; the 30 in cash stays, so 40 is due again.
  draft.removeShare(0);
  expect(draft.amountText()).toBe('40');
});

it('still proposes all that is left once a scanned code was taken back', () => {
  const before = draft.typed.map((each) => each());
  type('8', '6');
  // Putting the values back must also restore that nothing was typed yet, or the 5 would be added
  // to the proposed 70 instead of replacing it.
  draft.typed.forEach((each, i) => each.set(before[i] as never));
  type('5');
  expect(draft.amountText()).toBe('5');
});

it('lets nothing but meal cards pay what meal cards began', () => {
  begin('food');
  const refused = methodTiles(methods).filter((tile) => draft.refusalOf(tile));
  expect(refused.map(({ group }) => group)).toEqual(['cash', 'card']);
  // This tile isn't refused as a whole, but offers only those of its methods that fit.
  draft.pickTile(tileOf('other'));
  expect(draft.tile()?.methods.map(({ key }) => key)).toEqual(['grupanya']);
  draft.pickTile(tileOf('meal'));
  // Choosing a method closes the tile again.
  draft.pickMethod(draft.tile()!.methods[1]);
  expect([draft.tile(), draft.method()?.label]).toEqual([null, 'Pluxee']);
});
