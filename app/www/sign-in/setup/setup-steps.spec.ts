/*
 * Walks the setup services through the wizard without any component, against a faked server and a
 * faked clock. `wizard()` builds a fresh set of services and `reviewed()` brings it to the review
 * with valid entries; the later tests go on from there into the creation request. What the owner
 * gets to see is read from `told`, where notices and navigations arrive as text. Answers are
 * flushed by hand, so the order of flushing and advancing the clock decides what an assertion
 * finds.
 */
import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Translations } from '../../core/languages/translations';
import { environment } from '../../core/requests/environment';
import { rest, sessionBed } from '../../core/session/testing/session-bed';
import { BusinessCreation } from './business-creation';
import { SetupEntries } from './setup-entries';
import { SetupLogo } from './setup-logo';
import { SetupPin } from './setup-pin';
import { SetupSteps } from './setup-steps';

// Set before the services are built, so that the waits they start run on the fake clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The spaces around the name and the punctuation in the phone number are there to be cleaned: the
 * creation test expects `Zeynep` and `+90 532 11122`.
 */
const newcomer = { email: 'z@k.test', first_name: ' Zeynep ', phone: '+90 (532) 111-22', access_token: 'a1' };

function wizard() {
  const bed = sessionBed(newcomer);
  // `SetupPin` and `SetupSteps` are not provided in root, so they need an injector that lists
  // them. Sharing one injector makes the returned `pin` the same instance that `SetupSteps`
  // confirms, and its parent lets the services find the fakes of the bed.
  const injector = createEnvironmentInjector(
    [SetupEntries, SetupPin, SetupLogo, BusinessCreation, SetupSteps],
    TestBed.inject(EnvironmentInjector),
  );
  const steps = injector.get(SetupSteps);
  const pin = injector.get(SetupPin);
  const type = (digits: string) => [...digits].forEach((digit) => pin.pressKey(digit));
  return {
    ...bed,
    steps,
    pin,
    type,
    entries: injector.get(SetupEntries),
    creation: injector.get(BusinessCreation),
  };
}

/** At the review, with everything chosen. */
function reviewed() {
  const setup = wizard();
  setup.steps.start();
  setup.entries.selectSector('guzellik');
  setup.steps.next();
  setup.entries.onName(' Salon Élégance ');
  setup.steps.next();
  setup.steps.next();
  for (let entry = 0; entry < 2; entry++) {
    // Two rounds are needed: the first `next()` merely moves the PIN to its second phase, the
    // second finds `2468` repeated and goes on to the review.
    setup.type('2468');
    setup.steps.next();
  }
  expect(setup.steps.step()).toBe('review');
  return setup;
}

it('keeps a sector’s usual count until the owner picks one, and within what a room holds', () => {
  const { entries } = wizard();
  entries.selectSector('magaza');
  expect([entries.deskCount(), entries.def().unit]).toEqual([1, 'kasa']);
  entries.selectSector('guzellik');
  entries.setCount(12);
  // Choosing the same sector again keeps the 12, while changing to `kafe` below replaces it with
  // that sector's own 8.
  entries.selectSector('guzellik');
  expect(entries.deskCount()).toBe(12);
  entries.selectSector('kafe');
  expect(entries.deskCount()).toBe(8);
  entries.setCount(200);
  // 201 is one above the limit and ends up as 200.
  entries.setCount(entries.deskCount() + 1);
  expect(entries.deskCount()).toBe(200);
});

it('stops at a blank name, and at a PIN that was confirmed with another', () => {
  const { steps, entries, pin, type } = wizard();
  steps.start();
  steps.next();
  entries.onName('  ');
  steps.next();
  expect([steps.step(), entries.nameError()]).toEqual(['info', true]);
  entries.onName('Kafe');
  expect(entries.nameError()).toBe(false);
  steps.next();
  steps.next();

  type('123');
  expect(steps.canContinue()).toBe(false);
  // Seven digits have been pressed by now; `pressKey` drops the 7 because six are already there.
  type('4567');
  expect(pin.pin()).toBe('123456');
  steps.next();
  type('9999');
  // Within the second phase the way back stays on the PIN step: it drops the repeated 9999 and
  // keeps the first entry.
  steps.back();
  expect([steps.step(), pin.pin()]).toEqual(['pin', '123456']);
  steps.next();
  type('9999');
  steps.next();
  expect([steps.step(), pin.pin(), pin.pinPhase(), pin.pinError()]).toEqual(['pin', '', 1, true]);
});

it('creates the business, ticks off the tasks and opens the till', async () => {
  const { steps, server, creation, told } = reviewed();
  steps.next();
  // A second tap must not create a second business: `expectOne` also fails when two requests
  // match.
  steps.next();
  const sent = server.expectOne(environment.create_rest_url);
  expect(sent.request.body).toEqual({
    name: 'Salon Élégance',
    sector: 'guzellik',
    desk_count: 4,
    pin: '2468',
    phone: '+90 532 11122',
    personnel_name: 'Zeynep',
  });
  // The waits add up: at 2590 ms two tasks are ticked off, at 2610 ms four, and the till opens by
  // 3310 ms, not as soon as the answer is there.
  await vi.advanceTimersByTimeAsync(1400);
  sent.flush({ status: true, data: { ...newcomer, rest_id: 'r1', rest } });
  await vi.advanceTimersByTimeAsync(1190);
  expect([steps.step(), creation.createdTasks()]).toEqual(['creating', 2]);
  await vi.advanceTimersByTimeAsync(20);
  expect([creation.createdTasks(), told]).toEqual([4, []]);
  await vi.advanceTimersByTimeAsync(700);
  expect(told).toContain('go /login/personel');
});

it.each([
  ['en', { ulke: 'Türkiye', receipt_language: 'tr', para_birimi: '₺' }, true],
  ['fr', { ulke: 'Fransa', receipt_language: 'fr', para_birimi: '€' }, false],
])(
  'tells an owner who reads %s what the business speaks, if that is another language',
  async (language, settings, isTold) => {
    // The notice depends on the reader's language against `receipt_language`: `en` against `tr` is
    // told, `fr` against `fr` is not.
    const { steps, server, told } = reviewed();
    TestBed.inject(Translations).use(language, {
      SETTINGS: {
        RESTAURANT_PAGE: { REGION: { TR: 'Türkiye' }, REGION_SUMMARY: '{{lang}} receipts · {{currency}}' },
        ORDER_RECEIPT: { RECEIPT_LANGUAGE: { TR: 'Turkish' } },
      },
    });
    steps.next();
    server
      .expectOne(environment.create_rest_url)
      .flush({ status: true, data: { ...newcomer, rest_id: 'r1', rest: { ...rest, settings } } });
    await vi.advanceTimersByTimeAsync(5000);
    expect(told.includes('Türkiye · Turkish receipts · ₺')).toBe(isTold);
  },
);

it('signs nobody in who has signed out while the business was prepared', async () => {
  const { steps, server, store, told } = reviewed();
  steps.next();
  server
    .expectOne(environment.create_rest_url)
    .flush({ status: true, data: { ...newcomer, rest_id: 'r1', rest } });
  await vi.advanceTimersByTimeAsync(1000);
  // The answer has arrived but the till is not open yet. The 5000 ms that follow outlast the
  // remaining waits, so a late sign-in would show up as a token or a navigation.
  store.clear();
  await vi.advanceTimersByTimeAsync(5000);
  expect([store.getAccessToken(), told]).toEqual([null, []]);
});

const none = { status: true, data: newcomer };
const linked = { status: true, data: { ...newcomer, rest_id: 'r1', rest } };

// The columns are the answer to the creation (null for a broken connection), the answer to the
// account request that follows (null where none is awaited), and the news the owner must get.
it.each([
  ['a refusal', { status: false, message: 'validation_error' }, null, 'ONBOARDING.CREATE_FAILED'],
  ['no answer', null, none, 'ERRORS.NETWORK'],
  ['an answer that got lost', null, linked, 'go /login/personel'],
  [
    'a business that is said to exist but does not',
    { status: false, message: 'ALREADY_HAS_REST' },
    none,
    'ONBOARDING.CREATE_FAILED',
  ],
  [
    'a business that exists already',
    { status: false, message: 'ALREADY_HAS_REST' },
    linked,
    'go /login/personel',
  ],
])('after %s the owner gets on', async (_, answer, account, news) => {
  const { steps, pin, server, told } = reviewed();
  steps.next();
  const request = server.expectOne(environment.create_rest_url);
  if (answer) request.flush(answer);
  else request.error(new ProgressEvent('error'));
  // Advancing by 0 ms runs the pending promise callbacks; without it the account request would not
  // have been sent when `expectOne` looks for it.
  await vi.advanceTimersByTimeAsync(0);
  if (account) server.expectOne(environment.me_url).flush(account);
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toContain(news);
  // The PIN of this business is not the one that was typed now.
  expect(told.includes('ONBOARDING.FIRST_PIN_COUNTS')).toBe(account === linked);
  // Without a linked business the owner is back at the review with the PIN kept, and can try again
  // without typing it anew.
  if (account !== linked) expect([steps.step(), pin.pin()]).toEqual(['review', '2468']);
});
