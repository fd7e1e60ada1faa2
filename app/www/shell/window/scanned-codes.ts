import { topWindow } from './window-stack';

/** No hand types so fast for so long. */
const GAP_MS = 50;
const SHORTEST_CODE = 6;

/** Here a scanned code may well be meant. */
const FIELD = 'textarea, select, [contenteditable], input:not([type=radio], [type=checkbox], [type=range])';

/**
 * A barcode scanner types like a keyboard and ends with Enter, which confirms whatever window is open: a payment, say, of an
 * amount with 13 digits. So a window gets a character only when no other has followed as fast as machines type, and a whole
 * code never.
 */
export function ignoreScannedCodes(): void {
  let held: KeyboardEvent[] = [];
  let pause: ReturnType<typeof setTimeout> | undefined;
  const released = new WeakSet<Event>();

  const release = () => {
    clearTimeout(pause);
    for (const press of held.splice(0)) {
      const again = new KeyboardEvent('keydown', press);
      released.add(again);
      // What had the focus may have gone with the step that the key before has ended.
      const place = press.target as Element;
      (place.isConnected ? place : document.body).dispatchEvent(again);
    }
  };

  const pressed = (event: KeyboardEvent) => {
    if (released.has(event) || event.key === 'Shift') return;
    if (event.timeStamp - (held.at(-1)?.timeStamp ?? 0) > GAP_MS) release();
    const isMeant = !topWindow() || !!(event.target as Element).closest(FIELD);
    // A space alone presses the button that has the focus.
    const isHeld = isCharacter(event) && !isMeant && (event.key !== ' ' || held.length > 0);
    if (event.key === 'Enter' && held.length >= SHORTEST_CODE) held = [];
    else if (isHeld) held.push(event);
    else return release();
    event.preventDefault();
    event.stopImmediatePropagation();
    clearTimeout(pause);
    pause = setTimeout(release, GAP_MS);
  };
  document.addEventListener('keydown', pressed, { capture: true });
}

const isCharacter = ({ key, repeat, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  key.length === 1 && !repeat && !ctrlKey && !metaKey && !altKey;
