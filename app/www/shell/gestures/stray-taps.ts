import { isBehindWindow } from '../window/window-stack';

/** Taps that are longer apart are two decisions. */
const DOUBLE_TAP_MS = 400;
/** Two taps of a hurried thumb. */
const SAME_PLACE_PX = 40;

/** What comes and goes as a whole: windows, screens, and each `data-row`, whose place the next one takes. */
const SURFACE = '.app-window, [role=dialog], [data-row], .screen, router-outlet + *';

/**
 * Whoever is in a hurry taps twice. When the first tap has closed a window, led to another screen or sent an order on,
 * the second would land on what came in its place, and order a dish, open a table or accept an order that nobody meant:
 * it goes nowhere.
 */
export function ignoreStrayTaps(): void {
  let last: { surface: Element | null; at: number; x: number; y: number } | null = null;
  // Browsers count quick taps at one place, whatever lies there.
  const isStray = ({ detail, timeStamp, clientX, clientY }: MouseEvent) =>
    detail > 1 &&
    !!last?.surface &&
    timeStamp - last.at < DOUBLE_TAP_MS &&
    Math.hypot(clientX - last.x, clientY - last.y) < SAME_PLACE_PX &&
    (!last.surface.isConnected ||
      isBehindWindow(last.surface) ||
      !!last.surface.closest('[inert], .kept-behind'));

  const tapped = (event: MouseEvent) => {
    // The keyboard's clicks have no place.
    if (!event.detail) return;
    const isLost = isStray(event);
    const surface = isLost ? last!.surface : (event.target as Element).closest(SURFACE);
    last = { surface, at: event.timeStamp, x: event.clientX, y: event.clientY };
    if (!isLost) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  document.addEventListener('click', tapped, { capture: true });
}
