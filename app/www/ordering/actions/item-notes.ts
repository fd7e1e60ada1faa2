/** A note with some more words; those that it has already are not repeated. */
export function appendItemNote(note: string, text: string): string {
  if (!note || text.startsWith(note)) return text || note;
  return isInNote(note, text) ? note : `${note} | ${text}`;
}

/** "Az" stands in "Az pişmiş | tuzsuz", "piş" does not. */
export const isInNote = (note: string, text: string): boolean =>
  !!text.trim() && inWords(note).includes(inWords(text));

const inWords = (text: string): string =>
  ` ${text
    .split(/[\s|,;]+/)
    .filter(Boolean)
    .join(' ')} `;
