/*
 * Plays pairs of quick taps against the guard on the document and counts what the second one does.
 * The first tap makes its surface go away in one of three ways: it turns inert, leaves the page or
 * comes to lie behind a window.
 */
import { expect, it } from 'vitest';
import { pushWindow, removeWindow } from '../window/window-stack';
import { ignoreStrayTaps } from './stray-taps';

/**
 * The browser sets `timeStamp` itself, so it is replaced on the event to place each tap in time.
 */
const tap = (element: Element, timeStamp: number, detail = 1, clientX = 100) => {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX });
  Object.defineProperty(event, 'timeStamp', { value: timeStamp });
  element.dispatchEvent(event);
};

// Once for the whole file: all cases share one listener and its memory of the last tap.
ignoreStrayTaps();

// The second tap is lost only if everything fits: a count above 1, less than 400 ms, less than 40
// px and a surface that is gone. The first case has 150 ms and 4 px; each later one breaks a
// single condition.
it.each([
  ['the second half of a double tap on a window that has closed', true, 150, 2, 104, 0],
  ['the next decision', true, 600, 2, 104, 1],
  ['a tap that the browser counts as the first of its own', true, 150, 1, 104, 1],
  ['a quick tap somewhere else', true, 150, 2, 300, 1],
  ['a double tap beside a window that stays', false, 150, 2, 104, 1],
])('%s', (_, closes, after, count, x, orders) => {
  document.body.innerHTML =
    '<button id="dish"></button><div class="app-window"><button id="ok"></button></div>';
  const [dish, ok] = ['#dish', '#ok'].map((id) => document.querySelector<HTMLElement>(id)!);
  let ordered = 0;
  dish.addEventListener('click', () => ordered++);
  ok.addEventListener('click', () => closes && ok.parentElement!.setAttribute('inert', ''));
  const now = performance.now() + 10_000 * Math.random();
  // With a count of 1 this is never stray, so it replaces whatever an earlier case left behind.
  tap(ok, now);
  tap(dish, now + after, count, x);
  expect(ordered).toBe(orders);
});

it('the second half of a double tap on an order that has moved on accepts no other one', () => {
  document.body.innerHTML = '<li data-row><button></button></li><li data-row><button></button></li>';
  const [first, next] = document.querySelectorAll('button');
  let accepted = 0;
  // The row is the surface of the first tap, and it is no longer connected when the second comes.
  first.addEventListener('click', () => first.parentElement!.remove());
  next.addEventListener('click', () => accepted++);
  const now = performance.now() + 20_000;
  tap(first, now);
  tap(next, now + 150, 2);
  expect(accepted).toBe(0);
});

it('the second half of a double tap on a table counts no guests in the window that it has just opened', () => {
  document.body.innerHTML = '<div class="behind-windows"><div class="screen"><button></button></div></div>';
  const table = document.querySelector('button')!;
  const element = document.createElement('div');
  element.className = 'app-window';
  const more = element.appendChild(document.createElement('button'));
  const entry = { element, dismiss: () => undefined };
  let guests = 0;
  table.addEventListener('click', () => pushWindow(entry));
  more.addEventListener('click', () => guests++);
  const now = performance.now() + 30_000;
  tap(table, now);
  tap(more, now + 150, 2);
  // Before the check, so that a failure leaves no window on the stack.
  removeWindow(entry);
  expect(guests).toBe(0);
});
