/*
 * Drives the bridge over an event emitter that plays the shell, with mocks recording what is
 * invoked or sent.
 */
import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import { createDesktopApi } from './create-desktop-api.ts';

const shell = Object.assign(new EventEmitter(), { invoke: vi.fn(), send: vi.fn() });
const api = createDesktopApi(shell as never);

it('hands the page values only, until it stops listening', () => {
  const [first, second] = [vi.fn(), vi.fn()];
  const stop = api.windowBar.onFullScreenChanged(first);
  api.windowBar.onFullScreenChanged(second);
  // The 1 reaches the callbacks as true and the later undefined as false; the event object reaches
  // neither.
  shell.emit('window:fullscreen-changed', { sender: 'the channel' }, 1);
  stop();
  shell.emit('window:fullscreen-changed', {}, undefined);
  expect(first.mock.calls).toEqual([[true]]);
  expect(second.mock.calls).toEqual([[true], [false]]);
});

it('sends its defaults', () => {
  // Both calls leave a choice open, and the shell still gets an explicit null or an empty object.
  void api.printer.setCable('127.0.1.1', '');
  void api.customerDisplay.show();
  expect(shell.invoke.mock.calls).toEqual([
    ['escpos:set-map', '127.0.1.1', null],
    ['customer-display:show', {}],
  ]);
});
