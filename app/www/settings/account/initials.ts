/** The first letters of the first two words, as a reader of the interface language writes them. */
export function firstInitials(name: string, language: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0].toLocaleUpperCase(language || 'tr')).join('');
}
