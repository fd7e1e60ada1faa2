/** "com 03" or "3" as "COM3"; nothing for an empty text, null for what is no port. */
export function normalizeComPort(text: string): string | null {
  const typed = text.trim();
  if (!typed) return '';
  const number = Number(/^(?:com\s*)?0*(\d{1,3})$/i.exec(typed)?.[1]);
  return number >= 1 ? `COM${number}` : null;
}
