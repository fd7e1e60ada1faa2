/**
 * The digit that a key press types. The key's place counts where its letter does not: French keyboards type "&"
 * where others type 1, and a number block without its lock moves a cursor.
 */
export function typedDigit({
  key,
  code,
  ctrlKey,
  altKey,
  metaKey,
}: Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'metaKey'>): string | undefined {
  if (ctrlKey || altKey || metaKey) return undefined;
  return /^\d$/.test(key) ? key : /^(?:Digit|Numpad)(\d)$/.exec(code)?.[1];
}
