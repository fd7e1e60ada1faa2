import { typedDigit } from '../keypad/typed-digit';

/** Where holding a key types, and the buttons that count on while they are held. */
const TEXT = 'input, textarea, select, [contenteditable]';
const COUNTING = '[data-counts]';

/**
 * Keyboards repeat a key that stays down. What types, deletes or moves goes on with it; everything else was meant once,
 * however long the hand rests: an Enter that adds a product, pays or closes a window.
 */
export function ignoreHeldKeys(): void {
  const pressed = (event: KeyboardEvent) => {
    if (!event.repeat || goesOn(event)) return;
    event.stopImmediatePropagation();
    // The button below a held space bar still has to hear that it was let go.
    if (event.key !== ' ') event.preventDefault();
  };
  document.addEventListener('keydown', pressed, { capture: true });
}

function goesOn(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey, target } = event;
  const place = target as Element;
  const isShortcut = ctrlKey || metaKey || altKey;
  if (key === 'Escape') return false;
  if (key === 'Enter') return !isShortcut && !!place.closest(`textarea, [contenteditable], ${COUNTING}`);
  // Such as one step back after the other.
  if (isShortcut) return true;
  const isSign = key.length === 1 || typedDigit(event) !== undefined;
  return !isSign || !!place.closest(TEXT);
}
