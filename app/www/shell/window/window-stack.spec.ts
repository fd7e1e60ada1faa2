/*
 * Stacks two windows, the second opened from a button in the first, and checks that the focus
 * returns to the page in whichever order they close.
 */
import { afterEach, expect, it } from 'vitest';
import { pushWindow, removeWindow } from './window-stack';

afterEach(() => document.body.replaceChildren());

function openFrom(opener: HTMLElement) {
  opener.focus();
  const element = document.createElement('div');
  const button = element.appendChild(document.createElement('button'));
  const entry = { element, dismiss: () => undefined };
  pushWindow(entry);
  return { entry, button };
}

it.each([
  ['the newest first', true],
  ['all at once, the lower one first', false],
])('windows that close %s give the focus back to the page', (_, newestFirst) => {
  const opener = document.body.appendChild(document.createElement('button'));
  const editor = openFrom(opener);
  const question = openFrom(editor.button);
  const windows = [editor.entry, question.entry];
  // With the lower window removed first, the upper one inherits its return target, because the
  // button it was opened from goes away.
  for (const entry of newestFirst ? windows.reverse() : windows) removeWindow(entry);
  expect(document.activeElement).toBe(opener);
});
