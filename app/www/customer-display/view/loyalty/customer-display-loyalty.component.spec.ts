/*
 * Checks the loyalty keypad through its real buttons, and the two plain functions that lay out the
 * phone number and the stamps. The function asked creates the component, shows the first question
 * and gathers the replies in one array, so tests compare what was sent and in which order. Time is
 * faked throughout, because both the countdown and the activity reports depend on it.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CustomerDisplayLoyaltyPrompt, CustomerDisplayLoyaltyReply } from '../../customer-display-state';
import { CustomerDisplayLoyaltyComponent } from './customer-display-loyalty.component';
import { maskParts } from './phone-mask';
import { stampList } from './stamp-card.component';

/**
 * The mask has five places, so five digits make a whole number.
 */
const question: CustomerDisplayLoyaltyPrompt = {
  id: 'a',
  kind: 'input',
  title: 'Numaranızı girin',
  mask: '000 00',
  labels: { confirm: 'Onayla', skip: 'Şimdi değil', clear: 'Temizle', privacy: '' },
};

// The fake clock must be in place before the component exists, since the first question already
// starts the countdown. It also drives Date.now, by which activity reports are spaced.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function asked() {
  const keypad = TestBed.createComponent(CustomerDisplayLoyaltyComponent);
  const replies: CustomerDisplayLoyaltyReply[] = [];
  keypad.componentInstance.reply.subscribe((reply) => replies.push(reply));
  const page = keypad.nativeElement as HTMLElement;
  const show = (prompt: CustomerDisplayLoyaltyPrompt) => {
    keypad.componentRef.setInput('loyalty', prompt);
    keypad.detectChanges();
  };
  const press = (...names: string[]) => {
    for (const name of names) {
      const buttons = Array.from(page.querySelectorAll('button'));
      // A name without a matching button is passed over silently, so a misspelt key shows up only
      // in the expectations.
      buttons.find((button) => button.textContent?.trim() === name)?.click();
      keypad.detectChanges();
    }
  };
  const typed = () =>
    Array.from(page.querySelectorAll('.slot:not(.is-empty)'), (slot) => slot.textContent).join('');
  show(question);
  return { show, press, typed, replies, page };
}

it('keeps what the guest has typed while the till repeats its question, and starts over with another', () => {
  const { show, press, typed, replies, page } = asked();
  press('5', '3', '2');
  // Kind and id stay the same, so the new title is drawn while the digits remain.
  show({ ...question, title: 'Yeni başlık' });
  expect([typed(), page.querySelector('h1')?.textContent]).toEqual(['532', 'Yeni başlık']);

  press('4', '1', '9', 'Onayla');
  show({ ...question });
  // Once the number is sent, none of these three may add a reply or change the digits.
  press('Onayla', 'Şimdi değil', 'Temizle');
  expect(typed()).toBe('53241');
  expect(replies.filter(({ action }) => action !== 'activity')).toEqual([
    { id: 'a', action: 'submit', phone: '53241' },
  ]);

  show({ ...question, id: 'b' });
  expect(typed()).toBe('');
  // No time has passed since the last report, yet this key is reported at once because another
  // question resets the spacing.
  press('1');
  expect(replies.at(-1)).toEqual({ id: 'b', action: 'activity' });
});

it('confirms a whole number only, and tells the till at most every two seconds that the guest types', () => {
  const { press, replies } = asked();
  press('1', '2', '3', 'Onayla');
  // The key 1 is reported, 2 and 3 fall within the two seconds, and three of five digits are not
  // submitted.
  expect(replies).toHaveLength(1);
  vi.advanceTimersByTime(2000);
  press('4');
  expect(replies).toEqual([
    { id: 'a', action: 'activity' },
    { id: 'a', action: 'activity' },
  ]);
});

it('gives up a minute after the last key, but never while a result is shown', () => {
  const { show, press, replies } = asked();
  vi.advanceTimersByTime(59_000);
  press('1');
  // The key at 59 seconds began a new minute, so one millisecond is still left here.
  vi.advanceTimersByTime(59_999);
  expect(replies).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(replies.at(-1)).toEqual({ id: 'a', action: 'skip' });

  show({ ...question, id: 'b' });
  // The id is unchanged, but the kind is part of what counts as a new prompt, so the countdown of
  // question b is stopped.
  show({ id: 'b', kind: 'result', title: 'Hoş geldiniz' });
  vi.advanceTimersByTime(120_000);
  expect(replies).toHaveLength(2);
});

it.each([
  ['groups', '000 00', [0, 1, 2, null, 3, 4]],
  ['brackets and double gaps', '(00) - 0', [0, 1, null, 2]],
])('writes a number with %s as it is written', (_, mask, parts) => expect(maskParts(mask)).toEqual(parts));

it.each([
  ['more than fit', { filled: 30, total: 25 }, 20, 20],
  ['a card that makes no sense', { filled: 1, total: -3 }, 0, 0],
  ['an ordinary card', { filled: 5, total: 8 }, 8, 5],
])('draws the stamps of %s', (_, card, total, filled) => {
  const stamps = stampList(card);
  expect([stamps.length, stamps.filter((stamp) => stamp.filled).length]).toEqual([total, filled]);
  // A card without stamps has no gift: findIndex gives -1, which is also 0 - 1.
  expect(stamps.findIndex(({ gift }) => gift)).toBe(total - 1);
});
