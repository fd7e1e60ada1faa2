import { topWindow } from './window-stack';

/** No hand types so fast for so long. Wireless scanners are slower than those on a cable. */
const CABLE = { gapMs: 50, length: 6, waitMs: 50 };
/** A busy till hears of a key late, and no PIN that was tried can be taken back. */
const WIRELESS = { gapMs: 150, length: 8, waitMs: 200 };

/** Here a scanned code may well be meant. */
const FIELD = 'textarea, select, [contenteditable], input:not([type=radio], [type=checkbox], [type=range])';

/** Each remembers what was typed before a scan, and gives what brings it back. */
const keypads = new Set<() => () => void>();

/** For whatever keys type into beside fields. Ends with the answer. */
export function takeBackScans(remember: () => () => void): () => void {
  keypads.add(remember);
  return () => keypads.delete(remember);
}

/** Those who want to know of codes that went nowhere. */
const listeners = new Set<(code: string) => void>();

/** The code that a scanner has typed before an Enter. */
const codes = new WeakMap<Event, string>();

/** Tells of each code that a window or an idle page has swallowed. Ends with the answer. */
export function hearLostScans(heard: (code: string) => void): () => void {
  listeners.add(heard);
  return () => listeners.delete(heard);
}

/** What a scanner typed before this Enter, whatever else stands in the field; '' when a hand did. */
export const scannedCode = (enter: Event): string => codes.get(enter) ?? '';

/**
 * A barcode scanner types like a keyboard and ends with Enter, which confirms whatever window is open: a payment, say, of an
 * amount with 13 digits. So a window gets a character only when no other has followed as fast as a cable brings them. What
 * was slower is taken back once the whole code is there, and the Enter behind it confirms nothing.
 *
 * Where PINs are typed, any four digits of a code may be somebody's: there the slow ones are waited for, too.
 */
export function ignoreScannedCodes(signal?: AbortSignal): void {
  /** All that came without a pause, whoever got it. */
  let run: KeyboardEvent[] = [];
  /** The last ones of them, which nobody got yet. */
  let held: KeyboardEvent[] = [];
  let takeBack: (() => void)[] | null = null;
  let pause: ReturnType<typeof setTimeout> | undefined;
  const released = new WeakSet<Event>();

  const release = () => {
    clearTimeout(pause);
    const presses = held.splice(0);
    // Not every scanner ends with Enter, and PINs need none.
    if (!presses.length || (isPinTyped() && isScanned(presses))) return;
    takeBack ??= [...keypads].map((remember) => remember());
    for (const press of presses) {
      const again = new KeyboardEvent('keydown', press);
      released.add(again);
      // What had the focus may have gone with the step that the key before has ended.
      const place = press.target as Element;
      (place.isConnected ? place : document.body).dispatchEvent(again);
    }
  };

  const begin = () => {
    run = [];
    takeBack = null;
  };

  const pressed = (event: KeyboardEvent) => {
    if (released.has(event) || event.key === 'Shift') return;
    const { gapMs, waitMs } = isPinTyped() ? WIRELESS : CABLE;
    const gap = event.timeStamp - (run.at(-1)?.timeStamp ?? 0);
    if (gap > gapMs) release();
    if (gap > WIRELESS.gapMs) begin();
    run.push(event);
    const isGuarded = !!topWindow() || isPinTyped();
    const isField = !!(event.target as Element).closest(FIELD);
    const isWanted = isField && (!topWindow() || !run.some(isDigit));
    const code = event.key === 'Enter' && isScanned(run) ? codeOf(run) : '';
    if (code) codes.set(event, code);
    if (code && !isWanted) {
      held = [];
      takeBack?.forEach((undo) => undo());
      begin();
      // In a field it stands where everybody sees it, and what is typed for a PIN is nobody's business.
      if (!isField && !isPinTyped()) listeners.forEach((tell) => tell(code));
      // A space alone presses the button that has the focus.
    } else if (isGuarded && isCharacter(event) && !isField && (event.key !== ' ' || run.length > 1)) {
      held.push(event);
      clearTimeout(pause);
      // The next keys may wait behind this very timer.
      pause = setTimeout(() => (pause = setTimeout(release)), waitMs);
    } else {
      release();
      if (!isCharacter(event)) begin();
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  document.addEventListener('keydown', pressed, { capture: true, signal });
  // What was typed before a tap is there before it.
  document.addEventListener('pointerdown', release, { capture: true, signal });
}

const isScanned = (presses: readonly KeyboardEvent[]): boolean =>
  [CABLE, WIRELESS].some(({ gapMs, length }) => {
    const last = presses.filter(isCharacter).slice(-length);
    return (
      last.length === length &&
      last.every((press, i) => !i || press.timeStamp - last[i - 1].timeStamp <= gapMs)
    );
  });

const codeOf = (presses: readonly KeyboardEvent[]): string =>
  presses
    .filter(isCharacter)
    .map(({ key }) => key)
    .join('');

const isPinTyped = (): boolean => !!document.querySelector('[data-takes-pin]');

/** Fast hands type words into a field, and mean the Enter behind them. */
const isDigit = ({ key }: KeyboardEvent): boolean => /^\d$/.test(key);

const isCharacter = ({ key, repeat, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  key.length === 1 && !repeat && !ctrlKey && !metaKey && !altKey;
