/** More digits than these are a telephone number. */
const MOST_DIGITS = 4;

/** The number that a further desk gets: one more than the highest in the names, where "1-2" reads as 12. */
export function nextDeskNumber(names: readonly string[]): number {
  const digits = names.map((name) => name.replace(/\D/g, ''));
  return Math.max(0, ...digits.filter(({ length }) => length <= MOST_DIGITS).map(Number)) + 1;
}

/** As people count letters: a flag or an accent of several characters is one. */
export function firstLetters(text: string, count: number): string {
  const letters = Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment);
  return letters.slice(0, count).join('');
}
