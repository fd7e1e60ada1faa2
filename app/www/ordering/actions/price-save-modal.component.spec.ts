/*
 * Works the price window as a person would, by keys and buttons, and compares what it answers. A
 * row of the table names the inputs that differ from the toast's, the steps and the expected
 * result, where null means that nothing was confirmed. The last test opens the window through
 * `Dialogs` and types without waiting for the screen.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { Dialogs } from '../../shell/window/dialogs';
import { PriceSaveModalComponent } from './price-save-modal.component';

/** A toast for 45, of which 5 are its cheese. */
const toast = {
  name: 'Toast',
  currentPrice: 45,
  originalPrice: null,
  extras: [{ name: 'Cheese', price: 5 }],
  menuPrice: 38,
  allowPermanent: true,
  canSavePermanent: true,
  menuOnly: false,
};
const menu = 'button:MODE_MENU';

// With 5 for cheese, a price of 50 makes 45 on the menu, and 60 on the menu makes a price of 65. A
// price of 4 would leave -1 for the menu, so nothing is confirmed.
it.each([
  ['the first digit takes the place of the price', {}, ['5', '0', 'Enter'], { price: 50, menuPrice: null }],
  ['the same price is no change', {}, ['4', '5', 'Enter'], null],
  ['nothing is no price', {}, ['Backspace', 'Backspace', 'Enter'], null],
  [
    'the menu’s price follows, without the cheese',
    {},
    [menu, '5', '0', 'Enter'],
    { price: 50, menuPrice: 45 },
  ],
  [
    'the price follows the menu’s, with the cheese',
    {},
    [menu, '.base', '6', '0', 'Enter'],
    { price: 65, menuPrice: 60 },
  ],
  ['both as they were typed', {}, [menu, '5', '0', '.base', '6', 'Enter'], { price: 50, menuPrice: 6 }],
  ['no menu price below that of the cheese', {}, [menu, '4', 'Enter'], null],
  [
    'no menu price from a portion',
    { canSavePermanent: false },
    [menu, '9', 'Enter'],
    { price: 9, menuPrice: null },
  ],
  [
    'a treat stays one; only the next guests pay more',
    { menuOnly: true, currentPrice: 0 },
    ['4', '0', 'Enter'],
    { price: 0, menuPrice: 40 },
  ],
  [
    'the price from before',
    { originalPrice: 40 },
    ['button:DEFAULT_PRICE', 'Enter'],
    { price: 40, menuPrice: null },
  ],
])('%s', async (_, more, steps, answer) => {
  const window = TestBed.createComponent(PriceSaveModalComponent);
  // The row's values come last and win over the toast's. They are set before the first rendering,
  // since reading a required input without a value throws.
  for (const [name, value] of Object.entries({ ...toast, ...more }))
    window.componentRef.setInput(name, value);
  let given: unknown = null;
  window.componentInstance.confirmed.subscribe((result) => (given = result));
  await window.whenStable();
  for (const step of steps) {
    // Looked up anew at every step, as the step before may have changed what is on the screen.
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('.app-window button')];
    // A step without the prefix leaves `text` undefined and is taken as `.base` or as a key.
    const [, text] = step.split('button:');
    if (text) buttons.find((button) => button.textContent.includes(text))!.click();
    else if (step === '.base') document.querySelector<HTMLElement>('.base dd button')!.click();
    else document.body.dispatchEvent(new KeyboardEvent('keydown', { key: step, bubbles: true }));
    await window.whenStable();
  }
  expect(given).toEqual(answer);
});

// The first 6 replaces the 45 and the rest is appended, which gives 660; had it been appended too,
// the price would be 45660.
it('takes the first digit also from a hand that is faster than the screen', async () => {
  const answer = TestBed.inject(Dialogs).open(PriceSaveModalComponent, toast);
  for (const key of ['6', '6', '0', 'Enter'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  expect(await answer).toEqual({ price: 660, menuPrice: null });
});
