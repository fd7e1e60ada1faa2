/*
 * Runs the wake lock code in a child injector that plays the page, so that destroying the injector
 * is the page closing. A stubbed navigator counts what is asked for and given back.
 */
import { EnvironmentInjector, createEnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { stayAwake } from './stay-awake';

afterEach(() => vi.unstubAllGlobals());

function openPage(): EnvironmentInjector {
  const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  runInInjectionContext(page, stayAwake);
  return page;
}

it('keeps the screen on while its page is open, also after it was hidden', async () => {
  const release = vi.fn();
  const request = vi.fn(async () => ({ release }));
  vi.stubGlobal('navigator', { wakeLock: { request } });
  const hidden = vi.spyOn(document, 'hidden', 'get');
  const page = openPage();
  for (const isHidden of [true, false]) {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  }
  // One request comes on opening and one when the page shows again; the hidden turn in between
  // adds none.
  expect(request).toHaveBeenCalledTimes(2);
  page.destroy();
  // Both locks share this mock, so one call means only the latest is released. That happens in a
  // promise callback, hence the wait.
  await vi.waitFor(() => expect(release).toHaveBeenCalledOnce());
  document.dispatchEvent(new Event('visibilitychange'));
  expect(request).toHaveBeenCalledTimes(2);
});

it.each([
  ['has none', {}],
  ['refuses', { wakeLock: { request: () => Promise.reject(new Error('battery')) } }],
])('goes on where the browser %s', async (_, navigator) => {
  vi.stubGlobal('navigator', navigator);
  expect(() => openPage().destroy()).not.toThrow();
});
