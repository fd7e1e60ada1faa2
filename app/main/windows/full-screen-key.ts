/*
 * Tells a fresh press of F11 from its repeats, its release and combinations with modifier keys.
 */
import type { Input } from 'electron';

/** F11 alone, once per press. */
export function isFullScreenKey(input: Input): boolean {
  return (
    input.type === 'keyDown' &&
    input.key === 'F11' &&
    !(input.isAutoRepeat || input.alt || input.control || input.meta || input.shift)
  );
}
