import { signal } from '@angular/core';
import { afterPaint } from '../../core/loading/after-paint';

/**
 * The dialog windows that are open, the newest last. All of them hang under one element at the end of the
 * body, and only the newest takes input: the application and the windows below are inert meanwhile, which
 * keeps the keyboard's focus inside without watching it. Toasts stay reachable.
 */
export interface StackedWindow {
  element: HTMLElement;
  /** The person wants to leave: Escape, the back button, a tap beside the window. */
  dismiss(): void;
}

const open: StackedWindow[] = [];
const returnFocus = new WeakMap<StackedWindow, HTMLElement | null>();
let layer: HTMLElement | null = null;
const hasOpen = signal(false);

/** Somebody works in a window: what comes up meanwhile takes no more room than it needs. */
export const isWindowOpen = hasOpen.asReadonly();

export function pushWindow(entry: StackedWindow): void {
  const focused = document.activeElement as HTMLElement | null;
  if (!layer?.isConnected) {
    layer = document.createElement('div');
    layer.className = 'window-layer';
    document.body.append(layer);
  }
  layer.append(entry.element);
  returnFocus.set(entry, focused);
  open.push(entry);
  hasOpen.set(true);
  // All that is behind is styled anew by it, and people wait for the window. Until then it lies over everything and has the focus.
  afterPaint(updateInert);
}

export function removeWindow(entry: StackedWindow): void {
  const at = open.indexOf(entry);
  if (at < 0) return;
  open.splice(at, 1);
  updateInert();
  const focus = returnFocus.get(entry) ?? null;
  if (focus?.isConnected && at === open.length) focus.focus({ preventScroll: true });
  // What was opened from this window gives the focus back to where this window had it from.
  for (const above of open.slice(at))
    if (entry.element.contains(returnFocus.get(above) ?? null)) returnFocus.set(above, focus);
  leave(entry.element);
}

export function topWindow(): StackedWindow | undefined {
  return open.at(-1);
}

/** Whether a newer window takes the input of this element, also before it is inert. */
export function isBehindWindow(element: Element): boolean {
  const top = topWindow();
  return !!top && !top.element.contains(element) && !!element.closest('.behind-windows, .window-layer');
}

/** What the person saw stays until it has moved out of sight; it takes no more input. */
function leave(element: HTMLElement): void {
  element.inert = true;
  element.ariaHidden = 'true';
  element.classList.add('window-leaving');
  const moving = element
    .getAnimations?.({ subtree: true })
    .filter((each) => (each as CSSAnimation).animationName?.startsWith('window-'));
  void Promise.allSettled((moving ?? []).map((each) => each.finished)).then(() => element.remove());
}

function updateInert(): void {
  const top = topWindow();
  hasOpen.set(!!top);
  document.querySelectorAll('.behind-windows').forEach((part) => part.toggleAttribute('inert', !!top));
  for (const entry of open) entry.element.toggleAttribute('inert', entry !== top);
}

globalThis.document?.addEventListener('keydown', (event) => {
  const top = topWindow();
  if (event.key !== 'Escape' || event.defaultPrevented || !top) return;
  // The window may be gone before others hear of this key, which was not meant for them.
  event.preventDefault();
  top.dismiss();
});
