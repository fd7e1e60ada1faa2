/*
 * Drives a PinEntry digit by digit on a fake clock and reads back its status, message and typed
 * PIN. The pad helper puts a staff list and the auto-unlock setting into a session bed, then
 * builds the entry on it, so a test can change the staff while a PIN is under way. The later group
 * covers the pause after five wrong PINs. Its count lies in localStorage and its length follows
 * from Date.now(), so entries share it and moving the fake clock is enough to wait it out.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { environment } from '../../core/requests/environment';
import { owner, rest, sessionBed } from '../../core/session/testing/session-bed';
import { PinEntry } from './pin-entry';

// The fake clock covers Date as well as setTimeout, and the pause needs both: its length comes
// from Date.now(), its end from a timer.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The PINs are chosen for how they overlap: 1234 begins 123456, so four digits may be a whole PIN
 * or a part of one. The shortest has four digits and the longest six, which decides when an
 * unknown entry is counted and when it fails. A name of one space has to be greeted like no name.
 */
const staff = [
  { email: 'Ayşe', name: 'Ayşe Nur Demir', pass: '1234' },
  { email: 'Can', pass: '123456' },
  { email: 'Ela', name: ' ', pass: '5678' },
  { email: 'no PIN' },
];

function pad({ auto = true, personels = staff as typeof rest.personels } = {}) {
  const bed = sessionBed(owner);
  const settings = { personnel_pin_auto_unlock: auto };
  bed.store.setRest({ ...rest, settings, personels });
  // PinEntry calls inject() in its fields and its constructor, which throws outside an injection
  // context.
  const entry = TestBed.runInInjectionContext(() => new PinEntry());
  // One call for each digit, as on the keypad: with auto-unlock on, every beginning of the PIN is
  // checked on the way to the whole.
  const type = (digits: string) => [...digits].forEach((digit) => entry.appendToPin(digit));
  return { ...bed, entry, type };
}

// 9999 stays idle because six digits are possible, yet it is already counted as a wrong try.
// 999999 has the longest length and fails. 1234 belongs to somebody but begins 123456, so it waits
// for more digits or for the button.
it.each([
  ['the last digit of a PIN unlocks', true, '5678', 'success', 'AUTH.PIN_WELCOME_NO_NAME'],
  ['nobody has it', true, '999999', 'error', 'AUTH.PIN_MISMATCH'],
  ['it may still become a longer PIN', true, '9999', 'idle', ''],
  ['it begins the longer PIN of somebody else', true, '1234', 'idle', ''],
  ['the longer one is complete', true, '123456', 'success', 'AUTH.PIN_WELCOME_NO_NAME'],
  ['unlocking waits for the button', false, '5678', 'idle', ''],
])('while typing: %s', (_, auto, digits, status, message) => {
  const { entry, type } = pad({ auto });
  type(digits);
  expect([entry.status(), entry.message().key]).toEqual([status, message]);
});

it('greets by the first name, opens the tables after the welcome, and once only', async () => {
  const { entry, type, told } = pad();
  type('1234');
  // The button settles what auto-unlock left open. The second submit and the two further digits
  // meet the status 'success' and are dropped, so only one unlock is scheduled.
  entry.submit();
  entry.submit();
  type('99');
  expect(entry.message()).toEqual({ key: 'AUTH.PIN_WELCOME', params: { name: 'Ayşe' } });
  // The welcome stays for 450 ms: nothing has happened at 440, and the tables open by 460. The
  // reset comes 600 ms after the unlock, at 1050.
  await vi.advanceTimersByTimeAsync(440);
  expect(told).toEqual([]);
  await vi.advanceTimersByTimeAsync(20);
  expect(told.filter((news) => news.startsWith('go'))).toEqual(['go /orders/table']);
  await vi.advanceTimersByTimeAsync(600);
  expect([entry.status(), entry.pinValue(), entry.message().key]).toEqual(['idle', '', '']);
});

it('empties a wrong PIN after a moment and goes on with the next digit at once', async () => {
  const { entry, type } = pad();
  type('999999');
  // A digit during the error resets the entry first, so it becomes the first of a new PIN instead
  // of a seventh digit.
  type('1');
  expect([entry.status(), entry.pinValue(), entry.message().key]).toEqual(['idle', '1', '']);
  await vi.advanceTimersByTimeAsync(400);
  type('99999');
  // The first mistake is 700 ms old, the second only 300.
  await vi.advanceTimersByTimeAsync(300);
  // The timer of the first mistake fires here and must do nothing: it remembers failure 1 while
  // the entry is at 2. Otherwise the second error would vanish after 300 ms.
  expect([entry.status(), entry.pinValue()]).toEqual(['error', '199999']);
  await vi.advanceTimersByTimeAsync(400);
  // The timer empties the dots but leaves the message, which goes with the next digit.
  expect([entry.status(), entry.pinValue(), entry.message().key]).toEqual(['idle', '', 'AUTH.PIN_MISMATCH']);
});

it('takes as many digits as the longest PIN has, and at least eight', () => {
  const { entry, type, store } = pad({ auto: false });
  type('1111111111');
  expect(entry.pinValue()).toHaveLength(8);
  store.setRest({ ...rest, settings: {}, personels: [{ email: 'Ayşe', pass: '1234567890' }] });
  // Eight digits are still there, so only two of these ten fit before the new limit of ten is
  // reached.
  type('1111111111');
  expect(entry.pinValue()).toHaveLength(10);
});

it('refuses a member who left the staff between the welcome and the tables', async () => {
  const { entry, type, store, told } = pad();
  type('5678');
  // The PIN is looked up again when the welcome ends. By then the list is empty, so the login
  // fails and no screen opens.
  store.setRest({ ...rest, personels: [] });
  await vi.advanceTimersByTimeAsync(460);
  expect([entry.status(), told]).toEqual(['error', []]);
});

it('looks for somebody new when nobody has a PIN, every ten seconds at most', async () => {
  const { entry, type, server } = pad();
  const reads = () => server.match(environment.me_url);
  type('999999');
  expect(entry.status()).toBe('error');
  // Matching also takes the request out of the open ones, so the empty list further down means
  // that the second wrong PIN sent no new one.
  const [read] = reads();
  await vi.advanceTimersByTimeAsync(4000);
  type('999999');
  expect(reads()).toEqual([]);
  const personels = [...staff, { email: 'Deniz', pass: '999999' }];
  const settings = { personnel_pin_auto_unlock: true };
  read.flush({ status: true, data: { ...owner, rest: { ...rest, settings, personels } } });
  await vi.advanceTimersByTimeAsync(2000);
  type('999999');
  expect(entry.status()).toBe('success');
});

it('asks for a PIN where none was typed, and fails at once where nobody has one', () => {
  const { entry, type } = pad({ personels: [] });
  entry.submit();
  expect(entry.message().key).toBe('AUTH.PIN_EMPTY');
  // Without any PIN the longest length is 0, so the first digit already reaches it and fails.
  type('1');
  expect(entry.status()).toBe('error');
});

describe('after five wrong PINs in a row', () => {
  const missFive = ({ entry, type }: ReturnType<typeof pad>) => {
    for (let i = 0; i < 5; i++) {
      type('999999');
      // With auto-unlock the sixth digit has failed already and this does nothing; without it,
      // this is what checks the PIN.
      entry.submit();
    }
  };
  const secondsTo = async (entry: PinEntry, status: string) => {
    for (let seconds = 0; ; seconds++) {
      // The status is read before the clock moves, so an entry that needs no wait gives 0.
      if (entry.status() === status) return seconds;
      await vi.advanceTimersByTimeAsync(1000);
    }
  };

  it.each([true, false])(
    'each further one waits longer, in every window (unlocks by itself: %s)',
    async (auto) => {
      const here = pad({ auto });
      missFive(here);
      // A second entry stands for another window: it has its own digits and status but reads the
      // same stored count.
      const other = TestBed.runInInjectionContext(() => new PinEntry());
      for (const [i, entry] of [here.entry, other, here.entry, other, here.entry, other].entries()) {
        [...'999999'].forEach((digit) => entry.appendToPin(digit));
        entry.submit();
        // A second submit while waiting replaces the pending check. Were both to run, one PIN
        // could be checked twice.
        entry.submit();
        // Five wrong ones give 1000 * 2 ** 1 ms, so 2 seconds, and each further one doubles it.
        // The fifth wait would be 32 seconds and is cut to 30. A minute has passed by then and one
        // try is forgotten, but the next brings the count back to nine, so the last wait is 30
        // again.
        expect(await secondsTo(entry, 'error')).toBe([2, 4, 8, 16, 30, 30][i]);
      }
      here.type('5678');
      here.entry.submit();
      expect(here.entry.message()).toEqual({ key: 'AUTH.PIN_PAUSE', params: { count: 30 } });
      expect(await secondsTo(here.entry, 'success')).toBe(30);
      await vi.advanceTimersByTimeAsync(2000);
      // The last wrong PIN is 32 seconds old, longer than the longest pause, so this one is
      // checked at once.
      [...'999999'].forEach((digit) => other.appendToPin(digit));
      other.submit();
      expect(other.status()).toBe('error');
    },
  );

  it('a longer PIN is one try, but not with another last digit', async () => {
    const here = pad();
    const tries = () => Number(localStorage.getItem('kavro_wrong_pins')?.split(' ')[0]);
    // 1239 is counted at the fourth digit, as nobody has it. The fifth digit belongs to the same
    // entry and adds nothing.
    here.type('12399');
    expect(tries()).toBe(1);
    // Deleting starts a new entry, so 12398 counts again. Otherwise the last digit could be varied
    // without end for the price of one try.
    here.entry.deleteLastCharacter();
    here.type('8');
    expect(tries()).toBe(2);
    here.entry.clearPin();
    // Written without the third number, which is then taken to equal the second.
    localStorage.setItem('kavro_wrong_pins', `5 ${Date.now()}`);
    here.type('1234');
    expect(here.entry.message().key).toBe('AUTH.PIN_PAUSE');
    here.entry.deleteLastCharacter();
    expect(here.entry.message().key).toBe('');
    await vi.advanceTimersByTimeAsync(60_000);
    // After a minute four tries are left and typing is free. 12345 raises them to five, but an
    // entry that is already counted skips the pause, so the 6 unlocks at once and the try is taken
    // back.
    here.type('456');
    expect(here.entry.status()).toBe('success');
  });

  it('an own PIN in between doesn’t make room for more', async () => {
    const { entry, type } = pad();
    const say = async (digits: string) => {
      type(digits);
      const { key } = entry.message();
      // Long enough for the error, 700 ms, or for the welcome and its reset, 1050 ms, so each PIN
      // starts on an empty pad.
      await vi.advanceTimersByTimeAsync(1100);
      return key;
    };
    for (const digits of ['999999', '999998', '5678', '999997', '999996', '5678', '999995'])
      await say(digits);
    // The right PINs left the count alone, so the five wrong ones add up. The last is 1100 ms old
    // and 900 ms of its pause remain.
    expect(await say('5678')).toBe('AUTH.PIN_PAUSE');
    await vi.advanceTimersByTimeAsync(60_000);
    // One is forgotten.
    expect(await say('999994')).toBe('AUTH.PIN_MISMATCH');
    expect(await say('5678')).toBe('AUTH.PIN_PAUSE');
  });

  it('whoever has a longer PIN than others is never kept waiting', async () => {
    const { entry, type } = pad();
    for (let i = 0; i < 8; i++) {
      // 12345 is nobody's PIN and is counted each time; the welcome takes it back. Without that,
      // the pause would set in before the eighth round.
      type('123456');
      expect(entry.status()).toBe('success');
      await vi.advanceTimersByTimeAsync(2000);
    }
  });

  it('a clock that was set back locks nobody out', async () => {
    const here = pad();
    missFive(here);
    // The last wrong PIN now lies a day ahead. Its time is moved to the present, so the pause of 2
    // seconds starts over instead of lasting a day.
    vi.setSystemTime(Date.now() - 86_400_000);
    here.type('5678');
    expect(await secondsTo(here.entry, 'success')).toBe(2);
  });
});
