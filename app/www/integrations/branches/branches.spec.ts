/*
 * Checks what `Branches` sends to the platforms and what it shows meanwhile, both by calling it
 * and by tapping the real switch. `PlayedOrders` stands in for the server side: tests put branches
 * into `rests`, and `asked` collects the requests in their order. Time is faked, so opening times
 * and waiting periods come out the same on each run.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Toasts } from '../../core/toasts/toasts';
import { PlayedOrders } from '../../online-orders/testing/sample-orders';
import { BranchSwitchComponent } from './branch-switch.component';
import { Branches } from './branches';
import { sampleRest } from './sample-branch';

let orders: PlayedOrders;
let branches: Branches;
let errors: string[];

beforeEach(() => {
  // Five past two, so closing for 60 minutes has to show 15:05.
  vi.useFakeTimers({ now: new Date('2026-03-02T14:05') });
  orders = new PlayedOrders();
  errors = [];
  // Both kinds of toast land in one list, so a count of `errors` includes plain information.
  const toasts = { error: (text: string) => errors.push(text), info: (text: string) => errors.push(text) };
  TestBed.configureTestingModule({ providers: [orders.provider, { provide: Toasts, useValue: toasts }] });
  branches = TestBed.inject(Branches);
});

/**
 * One text for each branch, with the time behind the state if there is one: `closed 15:05`, or
 * just `open`.
 */
const states = () => branches.all().map(({ state, until }) => [state, until].filter(Boolean).join(' '));
const tapSwitch = () => {
  const fixture = TestBed.createComponent(BranchSwitchComponent);
  fixture.componentRef.setInput('branch', branches.all()[0]);
  // The checkbox exists only after this first rendering.
  fixture.detectChanges();
  (fixture.nativeElement as HTMLElement).querySelector('input')!.click();
};
const undo = async () => {
  branches.toast.data()?.undo?.();
  // Moves the clock by nothing, but lets the promises that the undo has started run on.
  await vi.advanceTimersByTimeAsync(0);
};

it.each([
  ['an open one of Yemeksepeti asks for how long', 'deliveryhero', 'OPEN', []],
  ['an open one elsewhere closes', 'fuudy', 'OPEN', ['CLOSED A']],
  ['a closed one opens', 'fuudy', 'CLOSED', ['OPEN A']],
  // Uber Eats tells no state: the switch shows off, and whoever taps it wants to open.
  ['one of which nothing is known opens', 'trendyol', 'UNKNOWN', ['OPEN A']],
] as const)('of a tap on the switch: %s', (_, platform, state, asked) => {
  orders.rests.set([sampleRest(platform, 'A', state)]);
  tapSwitch();
  // Read straight after the tap. The empty list in the first row means that the switch asked the
  // person and sent nothing yet.
  expect(orders.asked).toEqual(asked);
});

it('sends nothing to a platform that does not answer, and says so', () => {
  orders.rests.set([sampleRest('fuudy', 'A')]);
  orders.degradedPlatforms.set([{ platform: 'fuudy' }]);
  tapSwitch();
  expect([states(), orders.asked, errors.length]).toEqual([['error'], [], 1]);
});

describe('closing', () => {
  it('for an hour tells when it opens, and is taken back', async () => {
    orders.rests.set([sampleRest('deliveryhero', 'A')]);
    await branches.close(branches.all(), 60);
    expect(states()).toEqual(['closed 15:05']);
    await undo();
    expect([orders.asked, states()]).toEqual([['CLOSED_UNTIL 60 A', 'OPEN A'], ['open']]);
  });

  it('tells no time that is over when somebody else closes it later', async () => {
    orders.rests.set([sampleRest('deliveryhero', 'A')]);
    await branches.close(branches.all(), 60);
    // It is 17:05 now, so the 15:05 of the earlier closing must not come back with the new one.
    vi.advanceTimersByTime(3 * 60 * 60_000);
    orders.rests.set([sampleRest('deliveryhero', 'A', 'CLOSED')]);
    expect(states()).toEqual(['closed']);
  });

  it('holds while the platform still tells otherwise, and not for ever', async () => {
    orders.rests.set([sampleRest('fuudy', 'A')]);
    await branches.close(branches.all());
    // The platform's list still has the branch as open; the closing just made outweighs it for a
    // while.
    expect(states()).toEqual(['closed']);
    vi.advanceTimersByTime(91_000);
    // Read anew after 91 seconds, the same answer is believed, and the branch shows open again.
    orders.rests.set([sampleRest('fuudy', 'A')]);
    expect(states()).toEqual(['open']);
  });

  it('of several keeps those that closed, and names the one that did not', async () => {
    orders.rests.set(['A', 'B', 'C'].map((name) => sampleRest('deliveryhero', name)));
    orders.refused = 'B';
    await branches.close(branches.all());
    expect([states(), errors.length]).toEqual([['today', 'open', 'today'], 1]);
    // Empties the list in place, so that only the requests of the undo are counted. B never closed
    // and therefore is not opened.
    orders.asked.length = 0;
    await undo();
    expect(orders.asked).toEqual(['OPEN A', 'OPEN C']);
  });
});

it('closes again what was opened by mistake, each as its platform can', async () => {
  orders.rests.set([
    sampleRest('deliveryhero', 'A', 'CLOSED_UNTIL'),
    sampleRest('deliveryhero', 'B', 'CLOSED_TODAY'),
  ]);
  await branches.open(branches.all());
  await undo();
  // The first two requests are the openings. A was closed until some time, but is closed again for
  // today, like B.
  expect(orders.asked.slice(2)).toEqual(['CLOSED_TODAY A', 'CLOSED_TODAY B']);
});
