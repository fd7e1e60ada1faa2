/*
 * Drives TillClaims against the bed that serverBed sets up, where faults can be ordered per path
 * and bed.ask plays the other till. The usual course is to make the server misbehave, let this
 * till run some work, and then claim the same order from elsewhere: "claimed: true" shows that the
 * work was free, "claimed: false" that somebody held it. What a window has written down lies in
 * localStorage, and sessionStarted hands what ended windows left there to TillClaims. That works
 * because beforeEach names it as the heir for "claim" before a test starts a session.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Duties } from '../../core/duties/duties';
import { storedDuties } from '../../core/duties/duty-shelf';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { ServerCalls } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { TillClaims } from './till-claims';

let bed: ServerBed;
let claims: TillClaims;
const order = { notificationId: 'n1', platform: 'fuudy' } as const;

const inHand = () => storedDuties('claim');
/**
 * Leaves a claim as a window that is gone would. It needs the bed first, since the duty carries
 * the restaurant of the present session. No "since" is written: readClaim then takes the present
 * time, so the claim does not count as older than an hour and is not dropped.
 */
const leave = (claim: object) => {
  const about = { id: 'x', window: 'gone', rest: TestBed.inject(TokenStorageService).getRestId() };
  const all = { ...about, notificationId: 'n1', platform: 'fuudy', action: 'print', ...claim };
  localStorage.setItem('kavro_duty_claim_x', JSON.stringify(all));
};

beforeEach(async () => {
  heirs['claim'] = { load: async (injector) => injector.get(TillClaims) };
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  claims = TestBed.inject(TillClaims);
});

it('lets one till do the work, and another one when that fails', async () => {
  const fails = vi.fn(async () => false);
  // The failed run has awaited its release before it answers, so the next run can claim the same
  // step at once.
  expect(await claims.run(order, 'accept', fails)).toBe(false);
  const work = vi.fn(async () => true);
  // Two runs of one till overlap.
  expect(await Promise.all([1, 2].map(() => claims.run(order, 'accept', work)))).toEqual([true, false]);
  // Work that is done rests for ever under its order and action, so this run ends before the
  // server is asked. "prepare" is another step and goes ahead, which makes two calls of work in
  // all.
  expect(await claims.run(order, 'accept', work)).toBe(false);
  expect(await claims.run(order, 'prepare', work)).toBe(true);
  expect([fails, work].map((one) => one.mock.calls.length)).toEqual([1, 2]);
});

it.each([
  ['has not heard of', { kind: 'refuse' }],
  ['refuses without a word', { status: 200, body: { status: false } }],
])('gives back what the server %s at first, and may try again itself until then', async (_, fault) => {
  const path = '/qr_menu/release_printed';
  await bed.control('faults', { method: 'POST', path, times: 3, ...fault });
  const guests = { notificationId: 'g1', platform: 'qr' } as const;
  const hasNoPaper = vi.fn(async () => false);
  // "Print again" has to do something.
  for (const tries of [1, 2]) {
    // The second run finds its claim kept as "ours", because the release has not got through, and
    // works without asking the server, which would still call the order taken.
    await claims.run(guests, 'print', hasNoPaper);
    expect(hasNoPaper).toHaveBeenCalledTimes(tries);
  }
  const claimElsewhere = () => bed.ask('/qr_menu/mark_printed', { notification_id: 'g1' });
  // This asks repeatedly: the other till hears "claimed: false" until the retries have used up the
  // faults and a release arrives.
  await vi.waitFor(async () => expect(await claimElsewhere()).toEqual({ claimed: true }), 8_000);
});

it('works without an answer only where that does no harm', async () => {
  await bed.control('faults', {
    method: 'POST',
    path: '/deliveryhero/print/claim',
    kind: 'lose-answer',
    times: 2,
  });
  await bed.control('faults', { method: 'POST', path: '/online-orders/action/claim', kind: 'lose-answer' });
  const work = async () => true;
  // A fiscal receipt is neither written down nor given back when the answer is lost: it might
  // otherwise come out twice.
  expect(await claims.run(order, 'fiscal_receipt', work)).toBe(false);
  expect(await claims.run(order, 'print', work)).toBe(false);
  const other = { ...order, notificationId: 'n2' };
  expect(await claims.run(other, 'print', work, { unanswered: 'work' })).toBe(true);
  // A refusal in words is an answer. It counts as "taken", so even "work" does not print here,
  // unlike the lost answer for n2.
  const body = { status: false, message: 'already printed' };
  const path = '/deliveryhero/print/claim';
  await bed.control('faults', { method: 'POST', path, status: 200, body });
  const printed = { ...order, notificationId: 'n3' };
  expect(await claims.run(printed, 'print', work, { unanswered: 'work' })).toBe(false);
});

describe('what was printed while the server did not say who may', () => {
  const path = '/deliveryhero/print/claim';
  const claimElsewhere = () => bed.ask(path, { notification_id: 'n1' });
  const seconds = (count: number) => new Promise((done) => setTimeout(done, count * 1000));
  const refuse = (times: number) => bed.control('faults', { method: 'POST', path, status: 500, times });

  it.each([
    ['is claimed before the next till looks, however slow the printer is', true],
    ['is free for the next till when the printer failed', false],
  ])('%s', async (_, isPrinted) => {
    await refuse(3);
    await whileTimeFlies(async () => {
      // The printer takes eight seconds while late questions go out every two, so they outlast the
      // three refusals before the paper is out. If the printer then fails, the claim won meanwhile
      // has to be released again.
      const print = () => seconds(8).then(() => isPrinted);
      expect(await claims.run(order, 'print', print, { unanswered: 'work' })).toBe(isPrinted);
      expect(await claimElsewhere()).toEqual({ claimed: !isPrinted });
    });
  });

  it('is not printed again after a reload, and claimed then', async () => {
    await refuse(4);
    // Printed thirty seconds ago and unclaimed: the age stays below a minute for the whole test,
    // so the questions come every two seconds and outlast four refusals within the fifteen
    // seconds. The stored time also keeps run from printing.
    leave({ doneAt: Date.now() - 30_000 });
    const print = vi.fn(async () => true);
    await whileTimeFlies(async () => {
      TestBed.inject(Duties).sessionStarted();
      await claims.run(order, 'print', print, { unanswered: 'work' });
      await seconds(15);
    });
    expect(print).not.toHaveBeenCalled();
    expect([await claimElsewhere(), inHand()]).toEqual([{ claimed: false }, []]);
  });
});

it('asks anew after a sleep, when another till may have done the work', async () => {
  const path = '/deliveryhero/print/claim';
  await bed.control('faults', { method: 'POST', path, kind: 'late-answer' });
  const work = vi.fn(async () => true);
  const waking = claims.run(order, 'print', work, { unanswered: 'work', waitMs: 5_000 });
  // The clock may leap only once the request is out, since claim() notes the time just before it
  // asks.
  await vi.waitFor(async () => expect(JSON.stringify(await bed.control('requests'))).toContain(path));
  // Sixty seconds are far more than the five of waitMs and the two of grace, so the till counts as
  // having slept: it gives back, asks anew and finds the order taken.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  expect(await bed.ask(path, { notification_id: 'n1' })).toEqual({ claimed: true });
  await bed.control('faults', undefined, 'DELETE');
  expect([await waking, work.mock.calls.length]).toEqual([false, 0]);
});

it('gives back what it was printing when its window ended', async () => {
  for (const action of ['print', 'fiscal_receipt'] as const)
    void claims.run(order, action, () => new Promise(() => undefined));
  const claimElsewhere = () => bed.ask('/deliveryhero/print/claim', { notification_id: 'n1' });
  await vi.waitFor(() => expect(inHand()).toHaveLength(1));
  // Nobody knows whether the fiscal one is out, and a second one would be taxed too.
  expect(inHand()).toEqual([expect.objectContaining({ action: 'print' })]);
  // The window still lives, so its claim is not handed on and the order stays taken.
  TestBed.inject(Duties).sessionStarted();
  expect(await claimElsewhere()).toEqual({ claimed: false });
  bed.reload();
  await whileTimeFlies(async () => {
    TestBed.inject(Duties).sessionStarted();
    // The window may have ended while it was looking through what others had left.
    await pauseFor(20_000);
  });
  expect(await claimElsewhere()).toEqual({ claimed: true });
});

it('gives back once more what a closed window had asked for and got later, also after another reload', async () => {
  const path = '/deliveryhero/print/claim';
  const seconds = (count: number) => new Promise((done) => setTimeout(done, count * 1000));
  leave({ doneAt: null });
  await whileTimeFlies(async () => {
    TestBed.inject(Duties).sessionStarted();
    await seconds(2);
    // The first heir has kept the claim under its own window, so the next one can inherit it and
    // go on giving back.
    bed.reload();
    TestBed.inject(Duties).sessionStarted();
    await seconds(2);
    const body = { notification_id: 'n1' };
    // The late claim comes from this till and goes past TillClaims, which therefore learns nothing
    // of it. Only the release repeated every five seconds can free the order, and 62 seconds
    // outlast that minute.
    await TestBed.inject(ServerCalls).post(environment.deliveryhero_print_claim_url, body);
    await seconds(62);
  });
  expect(await bed.ask(path, { notification_id: 'n1' })).toEqual({ claimed: true });
  expect(inHand()).toEqual([]);
});
