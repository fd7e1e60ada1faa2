/** The ESC/POS commands of the printouts. */
export const INITIALISE = Uint8Array.of(27, 64);
export const BOLD_ON = Uint8Array.of(27, 69, 1);
export const BOLD_OFF = Uint8Array.of(27, 69, 0);
export const FEED_BEFORE_CUT = Uint8Array.of(27, 100, 6);
export const FULL_CUT = Uint8Array.of(29, 86, 0);

export const ALIGN = {
  left: Uint8Array.of(27, 97, 0),
  centre: Uint8Array.of(27, 97, 1),
  right: Uint8Array.of(27, 97, 2),
};

/** `tall` doubles the height only; the others grow both ways, so fewer characters fit on a line. */
export const SIZE = {
  normal: Uint8Array.of(29, 33, 0),
  tall: Uint8Array.of(29, 33, 1),
  double: Uint8Array.of(29, 33, 17),
  triple: Uint8Array.of(29, 33, 34),
  quadruple: Uint8Array.of(29, 33, 51),
};

/** Opens a drawer that hangs on the printer: its solenoid sits on pin 2 or 5 and gets a pulse of 50 ms. */
export function buildCashDrawerKickBytes(pin = 2): Uint8Array {
  return Uint8Array.of(27, 112, pin === 5 ? 1 : 0, 25, 250);
}

export function concatBytes(parts: readonly Uint8Array[]): Uint8Array {
  const bytes = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    bytes.set(part, at);
    at += part.length;
  }
  return bytes;
}
