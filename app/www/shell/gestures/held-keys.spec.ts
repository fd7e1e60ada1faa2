/*
 * Sends repeated key presses to different elements and checks which ones the guard lets through.
 */
import { expect, it } from 'vitest';
import { ignoreHeldKeys } from './held-keys';

ignoreHeldKeys();

it.each([
  ['Enter', 'input', false],
  ['Enter', 'button', false],
  ['Enter', 'textarea', true],
  ['Enter', '[data-counts]', true],
  ['Escape', 'input', false],
  ['-', 'button', false],
  ['5', 'button', false],
  ['5', 'input', true],
  ['Backspace', 'button', true],
  ['ArrowDown', 'button', true],
])('a held %s on %s goes on: %s', (key, place, goesOn) => {
  // The guard sits on the document, so it outlasts the new content of each case.
  document.body.innerHTML = '<button></button><button data-counts></button><input /><textarea></textarea>';
  let heard = 0;
  document.body.addEventListener('keydown', () => heard++, { once: true });
  // Without `cancelable`, `dispatchEvent` would return true even for a press that was stopped.
  const press = { key, repeat: true, bubbles: true, cancelable: true };
  const isDefault = document.querySelector(place)!.dispatchEvent(new KeyboardEvent('keydown', press));
  expect([heard, isDefault]).toEqual([Number(goesOn), goesOn]);
});
