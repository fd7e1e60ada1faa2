import '@angular/compiler';
import { getTestBed } from '@angular/core/testing';
import { BrowserTestingModule, platformBrowserTesting } from '@angular/platform-browser/testing';
import { afterEach, vi } from 'vitest';

// The files of one worker share its page, so they also share the test bed.
if (!getTestBed().platform) {
  getTestBed().initTestEnvironment(BrowserTestingModule, platformBrowserTesting(), {
    errorOnUnknownElements: true,
    errorOnUnknownProperties: true,
  });
}

// Nothing has a place in these pages, so nothing can be scrolled to.
Element.prototype.scrollIntoView = () => undefined;
// Templates bind it, and these pages do not know it.
HTMLElement.prototype.inert = false;

// All drawings of these pages share one timer. A test that ends while its clock is not the real one loses it, and no page of
// a later test would ever draw.
window.requestAnimationFrame = (draw) => Number(setTimeout(() => draw(performance.now()), 16));
window.cancelAnimationFrame = (id) => clearTimeout(id);

// A second, the default, is not enough for what a busy machine does for the first time.
const { waitFor, waitUntil } = vi;
// Where time flies, minutes could pass from one look to the next.
const patiently = (options: Parameters<typeof waitFor>[1]) => ({
  timeout: 10_000,
  interval: vi.isFakeTimers() ? 1 : 50,
  ...(typeof options === 'number' ? { timeout: options } : options),
});
vi.waitFor = (task, options) => waitFor(task, patiently(options));
vi.waitUntil = (task, options) => waitUntil(task, patiently(options));

afterEach(() => {
  getTestBed().resetTestingModule();
  vi.useRealTimers();
  localStorage.clear();
});
