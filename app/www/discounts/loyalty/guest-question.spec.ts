/*
 * Plays the guest's side of GuestQuestion with fake timers and a stand-alone display. Her replies
 * go in through a Subject, and `shown` holds whatever was last put on the display. The settings
 * call is rejected, so the questions are asked without an offer. One question is already open when
 * a test begins.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { CustomerDisplayLink } from '../../customer-display/customer-display-link';
import {
  CustomerDisplayLoyaltyPrompt,
  CustomerDisplayLoyaltyReply,
} from '../../customer-display/customer-display-state';
import { CustomerDisplayService } from '../../customer-display/customer-display.service';
import { GuestQuestion } from './guest-question';
import { LoyaltyApiService } from './loyalty-api.service';
import { readLoyaltyCustomer } from './loyalty-customer';

let guest: GuestQuestion;
let replies: Subject<CustomerDisplayLoyaltyReply>;
let shown: CustomerDisplayLoyaltyPrompt | null;

const attach = vi.fn();
const customer = readLoyaltyCustomer({ _id: 'c', name: 'Ece' });
/**
 * The first tick runs the effect that sets the idle timer, which must exist before the clock
 * moves; the second runs the effects of what happened meanwhile.
 */
const pass = async (ms: number) => {
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
};
/**
 * Answers the question that is open at that moment; after its end the id 'gone' matches none.
 */
const reply = (answer: { action: 'skip' | 'activity' } | { action: 'submit'; phone: string }) =>
  replies.next({ id: guest.question()?.id ?? 'gone', ...answer });

beforeEach(async () => {
  vi.useFakeTimers();
  attach.mockReset().mockResolvedValue(customer);
  [replies, shown] = [new Subject(), null];
  const link = { loyaltyReplies: replies, canTakeCustomerInput: signal(true) };
  const setLoyalty = (prompt: CustomerDisplayLoyaltyPrompt | null) => (shown = prompt);
  TestBed.configureTestingModule({
    providers: [
      GuestQuestion,
      { provide: CustomerDisplayLink, useValue: link },
      { provide: CustomerDisplayService, useValue: { setLoyalty } },
      { provide: LoyaltyApiService, useValue: { getSettings: () => Promise.reject(new Error('offline')) } },
    ],
  });
  guest = TestBed.inject(GuestQuestion);
  await guest.ask(null, attach);
});

it('takes her number once, and greets her under the same question', async () => {
  // Kept now, because the result will replace this prompt and must carry the same id.
  const { id } = shown!;
  // A foreign id and an empty number are passed over, and the second submit finds the question
  // answered, so attach is called once.
  replies.next({ id: 'another', action: 'submit', phone: '1' });
  reply({ action: 'submit', phone: '' });
  reply({ action: 'submit', phone: '5325550132' });
  reply({ action: 'submit', phone: '5325550132' });
  await pass(0);
  expect(attach.mock.calls).toEqual([['5325550132']]);
  expect([shown?.id, shown?.kind, guest.question()]).toEqual([id, 'result', null]);
});

it('waits as long as she types, and tells the staff when she has gone', async () => {
  // Three minutes pass in all, but no silence reaches the 65 seconds (60 and 5 of grace) after
  // which she counts as gone.
  for (let minute = 0; minute < 3; minute++) {
    await pass(60_000);
    reply({ action: 'activity' });
  }
  // 64 seconds after her last sign the question still stands; one more second ends it.
  await pass(64_000);
  expect([guest.wasSkipped(), shown?.kind]).toEqual([false, 'input']);
  await pass(1000);
  expect([guest.wasSkipped(), shown, guest.question()]).toEqual([true, null, null]);
});

it('tells her when her number was not taken, unless the staff have taken over', async () => {
  attach.mockResolvedValue(null);
  reply({ action: 'submit', phone: '5325550132' });
  await pass(0);
  expect(shown?.title).toContain('ERROR_TITLE');

  await guest.ask(null, attach);
  reply({ action: 'submit', phone: '5325550132' });
  // Stops while attach is still pending. Its null answer arrives afterwards and must not put the
  // failure screen on a display that the staff have cleared.
  guest.stop();
  await pass(0);
  expect(shown).toBeNull();
});
