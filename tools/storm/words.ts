/*
 * Turns text keys into patterns that match what a page shows: a key is looked up in the
 * dictionaries, its text escaped, and its placeholders opened to whatever stands there.
 */
import { readFileSync } from 'node:fs';

type Texts = { [name: string]: Texts | string };
const dictionaries = ['sign-in/en', 'en'].map(
  (name) => JSON.parse(readFileSync(`app/www/assets/i18n/${name}.json`, 'utf8')) as Texts,
);

/** How the tills call a button: a number or a name may follow. */
export const button = (key: string): RegExp => new RegExp(`^\\s*${patternOf(key)}(?!\\w)`, 's');

/** What the tills say, whatever they put into it. */
export const says = (...keys: string[]): RegExp => new RegExp(keys.map(patternOf).join('|'), 's');

function patternOf(key: string): string {
  const [one, many] = [textAt(`${key}_ONE`), textAt(key)];
  if (many === undefined)
    throw new Error(`The tills have no text ${key} any more. What do they say instead?`);
  // Escaping spares the braces, so placeholders are still found afterwards: "Pay {{sum}}?" becomes
  // "Pay .*?\?".
  const patterns = [many, one ?? many].map((text) =>
    text.replace(/[.+*?^$()|[\]\\]/g, '\\$&').replace(/\{\{\s*\w+\s*\}\}/g, '.*?'),
  );
  return `(?:${[...new Set(patterns)].join('|')})`;
}

function textAt(key: string): string | undefined {
  // The first dictionary with a string wins; a key that stops at a group of texts counts as
  // missing.
  for (const texts of dictionaries) {
    const found = key
      .split('.')
      .reduce<Texts | string | undefined>(
        (at, name) => (typeof at === 'object' ? at[name] : undefined),
        texts,
      );
    if (typeof found === 'string') return found;
  }
  return undefined;
}
